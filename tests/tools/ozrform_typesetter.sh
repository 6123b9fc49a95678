printf '\357\273\277' > pages.ozr
cat >> pages.ozr <<'END'
function Make(width, height) {
    var t = new Typesetter;
    t.Width = width; t.Height = height; t.FontFace = $FIXED;
    return t;
}
function Show(t) {
    var pages = t.Typeset();
    for (var i = 0; i < pages.length; i++) {
        var page = new xmlDocument(pages[i]);
        var spans = page.getElementsByTagName("tspan");
        print("page", i);
        for (var j = 0; j < spans.length; j++) {
            var s = spans.item(j);
            print(s.getAttribute("x"), s.getAttribute("y"), "[" + s.firstChild.nodeValue + "]", s.getAttribute("style"));
        }
    }
}
var t = Make(66, 45);
t.AddText("あいうえお。かきく「けこ」words stay whole");
Show(t);

t = Make(200, 100);
t.TabWidth = 50; t.LineSpacing = 2; t.ParagraphSpacing = 5; t.PaddingLeft = 10;
t.AddText("a\tb<" + String.fromCharCode(1) + "\r\n\r\n");
t.FgColor = 255; t.FontSize = 20;
t.AddText("red");
Show(t);

t = Make(100, 40);
t.BreakFill = 0;
t.AddText("あーーーーーーーーーーー");
Show(t);

t = Make(200, 100);
t.AddText(new Base64Decoder(//).Convert("YYIKYoI="));      /* two lines that end in half a character */
Show(t);

var none = new Typesetter;
var pages = none.Typeset();
print(pages.length);
t = Make(5, 100);
t.LineSpacing = -50;
t.AddText("あ");
try { t.Typeset(); } catch (e) { print(e.Method, e.Code); }
END
ozrform pages.ozr
