mkdir shop
cat >shop/tools.ozr <<'END'
Record tools {
    function Fail() {
        nowhere();
    }
}
END
cat >shop/menu.ozr <<'END'
import "tools.ozr";

tools.Fail();
END
cat >shop/project.xml <<'END'
<?xml version="1.0"?>
<project><startup src="menu.ozr"/></project>
END
oza shop >/dev/null
echo '-- lines in the scripts of an archive'
ozrshell shop.oza 2>&1 | sed "s|$PWD/||"
echo '-- where it waited when its time was over'
printf 'print(1);\n\nSleep(60);\n' >wait.ozr
ozrshell --time-limit 0.3 wait.ozr; echo "code $?"
echo '-- lines arrive while the script runs on'
mkfifo lines
ozrshell wait.ozr >lines &
timeout 30 head -n 1 lines
kill $!
