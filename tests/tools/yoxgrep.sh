mkdir -p src/b src/a.d
printf 'Abc\n\nabc abcd\r\nxyz' >src/b/one.ozr
printf 'no match\nabc' >src/a.d/two.JS
printf 'abc' >src/three.txt
printf '\203\134\202\240 abc\n' >src/sjis.txt
printf 'ソあ abc\n' >src/utf8.txt
ln -s ../b src/b/loop
echo '-- usage'
yoxgrep abc; echo "code $?"
yoxgrep '' src
LC_ALL=ja_JP.UTF-8 yoxgrep | tail -n 1
echo '-- one folder'
yoxgrep abc src
echo '-- all below, with a case that counts'
yoxgrep abc 'src\' '' 10 yes '' 1
echo '-- whole words in some files'
yoxgrep ABC src/ '*.ozr,*.js' 0 1 0 1
echo '-- Japanese'
LC_ALL=ja_JP.UTF-8 yoxgrep ソあ src '*.txt'
echo '-- expressions'
yoxgrep '\<ab[a-c]\>' src '*.*' 1 0 1 1
yoxgrep '^$' src '*.ozr' 1 0 1 1
echo '-- a wrong expression'
yoxgrep '\(a' src '' 0 0 1; echo "code $?"
echo '-- no such folder'
yoxgrep abc none; echo "code $?"
echo '-- a file that no memory holds'
truncate -s 4T src/huge; yoxgrep abc src; rm src/huge
echo '-- a long line'
printf '%300s' abc >src/long; yoxgrep ' abc' src long | wc -c
echo '-- private files of the designer, unless their ending is named'
mkdir own; for f in menu.ozr menu_ozr.lck door.lck '~menu.bk1' 'ann@desk_Shop.ylm'; do echo abc >"own/$f"; done
yoxgrep abc own; yoxgrep abc own '*.lck,*.bk?'
