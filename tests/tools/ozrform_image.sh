printf '\357\273\277' > form.ozr
cat >> form.ozr <<'END'
Form main {
    X = 30; Y = 40; Width = 200; Height = 150; Border = true;
    Label price { X = 5; Y = 5; Width = 80; Height = 20; Border = true; BorderStyle = $DASH; Value = 1280; }
    Label text { X = 90; Y = 5; Width = 60; Height = 20; BgColor = $YELLOW; Value = "<日本> & more" + String.fromCharCode(1); }
    Label hidden { Visible = false; Value = "never"; }
    PulldownList passedOver { Width = 20; Height = 20; }
    GroupBox box { X = 5; Y = 30; Width = 90; Height = 50; Title = "Box"; }
    TabFrame tabs {
        X = 100; Y = 30; Width = 90; Height = 50;
        TabForm page { CheckBox extras { Width = 80; Height = 20;
            CheckItem gift { Width = 80; Height = 20; Title = "Gift"; Selected = true; } } }
    }
    ListBox list { X = 5; Y = 90; Width = 90; Height = 26; ListItem items[3]; items[0].Title = "a"; items[1].Title = "b";
        items[2].Title = "no room"; Value = 1; }
    BgPattern = xml <<- <svg/> ->>;
    print("ran", BgPattern.documentElement.nodeName);
}
END
ozrform --image form.svg form.ozr
sed '/<defs>/,/<\/defs>/d' form.svg

echo "failures leave an older file alone"
echo old > kept.svg
echo 'print(1);' > none.ozr
ozrform --image kept.svg none.ozr; echo $?
ozrform --image missing/form.svg form.ozr; echo $?
ozrform --image; echo $?
cat kept.svg
