mkdir temp; export TMPDIR="$PWD/temp"
echo 'print("hello");' >hello.ozr
echo 'new FileSystem().List(); while (1) print("hello");' >endless.ozr
cat >file.ozr <<'END'
var file = new FileSystem().Open("/private.txt", FileSystem.OPEN_WRITE);
file.Close();
print("ready");
Sleep(60);
END
yes hello | head -n 100000 >many.txt
echo '-- a full disk'
for command in 'ozrshell hello.ozr' 'ozrshell --dump hello.ozr' 'ozrform hello.ozr' 'yoxgrep hello .'; do
    $command >/dev/full; echo "$command: code $?"
done
cat >unclosed.ozr <<'END'
var fs = new FileSystem(); var table = new CSVDocument(); table.parse("1008,5");
try { table.save(fs.Open("/a.csv", FileSystem.OPEN_WRITE)); } catch (e) { print(e.message); }
var file = fs.Open("/b.csv", FileSystem.OPEN_WRITE); file.WriteString("1008,5");
print(fs.Copy("/b.csv", "/c.csv", FileSystem.NOCONFIRM), fs.Exists("/c.csv"));
try { file.Close(); } catch (e) { print(e.message); }
END
echo 'new FileSystem().Open("/a.csv", FileSystem.OPEN_WRITE).WriteString("1008,5");' >lost.ozr
for script in unclosed.ozr lost.ozr; do
    (trap '' XFSZ; ulimit -f 0; ozrshell $script 2>&1; echo "$script: code $?") | cat
done
echo '-- a reader that has gone'
for command in 'ozrshell endless.ozr' 'yoxgrep hello . *.txt'; do
    { { $command; echo "$command: code $?" >&3; } | head -n 1; } 3>&1
done
ls temp | grep -c yox
echo '-- no place for private files'
for script in hello.ozr file.ozr; do
    TMPDIR=/proc ozrshell $script; echo "$script: code $?"
done
echo '-- signals'
mkfifo lines
for signal in INT TERM HUP; do
    env --default-signal=$signal ozrshell file.ozr >lines &
    head -n 1 lines
    kill -$signal $!; { wait $!; } 2>/dev/null; echo "$signal: code $?, $(ls temp | grep -c yox) folders left"
done
env --ignore-signal=HUP ozrshell file.ozr >lines &
head -n 1 lines
kill -HUP $!; kill $!; { wait $!; } 2>/dev/null; echo "HUP ignored, TERM: code $?"
