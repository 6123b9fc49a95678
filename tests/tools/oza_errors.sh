mkdir shop
echo '-- usage'
oza; echo "code $?"
for arguments in '-x shop' 'shop other' 'shop -k' '-e shop' '-k a -k b shop'; do
    oza $arguments | sed -n 3p
done
echo '-- in Japanese'
LC_ALL=ja_JP.UTF-8 oza | sed -n 3,4p
echo '-- the value of an option may look like one'
oza -k -v shop
echo '-- no such folder, no place for the archive'
oza none; echo "code $?"
oza -o none/a.oza shop; echo "code $?"
oza -o shop shop; echo "code $?"
echo '-- a file that cannot be opened'
ln -s nowhere shop/broken
oza shop; echo "code $?"
rm shop/broken
echo '-- too large'
truncate -s 4G shop/large
oza shop; echo "code $?"
echo '-- a keyword that does not fit'
oza -k "$(printf '%2000s' '')" shop; echo "code $?"
echo '-- a full disk leaves the old archive'
printf 'old' >old.oza
head -c 3000 /dev/urandom >shop/noise
(ulimit -f 1; trap '' XFSZ; oza -o old.oza shop; echo "code $?")
cat old.oza; echo
ls -A
