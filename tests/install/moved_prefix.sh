built=$(dirname "$(command -v oza)")
cmake --install "$built/.." --prefix "$PWD/staged" >/dev/null && mv staged prefix && mkdir home
export PATH="$PWD/prefix/bin:/usr/bin:/bin" HOME="$PWD/home" XDG_RUNTIME_DIR="$PWD/home" TMPDIR="$PWD/home"
export QT_QPA_PLATFORM=offscreen QT_LOGGING_RULES='*.warning=false'
unset XDG_DATA_HOME XDG_CONFIG_HOME
chmod 700 home
examples=prefix/share/doc/yox/examples

echo '-- links'
find prefix -type l -printf '%p %l\n' | sort
echo '-- what programs find beside themselves in the build folder'
diff -r -x designer "$built/settings.v41" prefix/lib/yox/settings.v41
for file in "$built"/*.txt "$built/tevconv.so"; do cmp "$file" "prefix/lib/yox/${file##*/}"; done
echo '-- the tools'
ozrshell $examples/hello.ozr
ozrform --image form.svg $examples/first-form.ozr && grep -c '<svg' form.svg
oza -o shop.oza $examples/shop && ls shop.oza
yoxgrep hello $examples hello.ozr | grep -c print

# English is built in; only Japanese shows that the files are found.
echo '-- messages'
echo 'try { nothing(); } catch (e) { print(e.message); }' >fails.ozr
{ cat fails.ozr && echo '//.Delete();'; } >ends.ozr
for language in C ja_JP; do
    LC_ALL=$language.UTF-8 ozrshell fails.ozr
    LC_ALL=$language.UTF-8 yoxbrowser ends.ozr 2>/dev/null
done

echo '-- the designer makes its data folder once it has its language'
LC_ALL=ja_JP.UTF-8 timeout 120 yoxdesigner 2>/dev/null &
until [ -d home/.local/share/yox/designer ] || ! kill -0 $! 2>/dev/null; do sleep 0.1; done
ls -d home/.local/share/yox/designer
kill $!
wait 2>/dev/null
