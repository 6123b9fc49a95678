mkdir -p shop/img/cvs shop/img/b shop/_Image_Cache shop/A
printf 'Form main { /* one */ csv { /* data */ } }' >shop/menu.ozr
printf '/* kept */' >shop/notes.txt
printf 'x' >shop/old.bak
printf 'x' >shop/old.BAK
printf '%300s' '' >shop/img/b/ソ.txt
touch shop/img/cvs/Entries shop/_Image_Cache/1.png shop/A/empty
mkfifo shop/pipe
ln -s .. shop/img/up

echo '-- the archive is named after the folder'
oza shop/ && ls *.oza
echo '-- everything that -v tells'
oza -v -c -i bak,tmp, -o 'sub.oza' 'shop\' && ls *.oza
echo '-- all folders'
oza -v -n shop | grep -c compress
echo '-- a folder without a name'
(cd shop/A && oza . && ls)
echo '-- never itself'
(cd shop/A && oza -v .)
echo '-- no private files of the designer'
mkdir own; touch own/menu.ozr own/menu_ozr.lck own/door.lck 'own/~menu.bk3' 'own/ann@desk_Shop.ylm' 'own/~Shop_old.ypm' own/.#menu.ozr.1.2
printf '/***** yoxdesigner Managed *****/\r\n' >own/gone_ozr.lck
oza -v -n own
echo '-- the target can be a device'
oza -o /dev/null shop
