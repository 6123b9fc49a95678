mkdir -p shop/Img
printf 'a/* one */b' >shop/menu.ozx
printf 'x' >shop/Img/b.txt
oza -e -c -o out shop/; echo "code $?"
cat out/menu.ozx; echo
echo '-- the folder is there'
oza -e -o out shop; echo "code $?"
echo '-- inside of the source, by name, by letter case and through a link'
ln -s shop link
for target in shop shop/out SHOP/out ./shop/../shop/x link/out; do oza -e -o $target shop; echo "code $?"; done
echo '-- names that only begin alike or differ in letter case from others'
oza -e -o shop2/ shop >/dev/null; echo "code $?"
oza -e -o OUT shop >/dev/null; echo "code $?"
echo '-- a file that cannot be written'
printf '%2000s' '' >shop/Img/a.txt
(ulimit -f 1; trap '' XFSZ; oza -e -o full shop; echo "code $?")
ls full/Img
