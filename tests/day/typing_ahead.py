"""Whoever knows a form by heart types on while it still looks up what he has entered."""
from desk import HERE
from waiting import until, until_equal

FORM = """Form order {
    Width = 480; Height = 300;
    function LookUp(value) {
        var end = _GetTickCount() + 400;
        while (_GetTickCount() < end) {}
        found.Value = found.Value + Str(value) + ";";
    }
    TextBox article { Width = 400; Height = 30; function OnTouch() { ^.LookUp(Value); } }
    NumberEdit pieces { Y = 40; Width = 400; Height = 30; function OnTouch() { ^.LookUp(Value); } }
    TextBox shelf { Y = 80; Width = 400; Height = 30; function OnTouch() { ^.LookUp(Value); } }
    NumberEdit price { Y = 120; Width = 400; Height = 30; function OnTouch() { ^.LookUp(Value); } }
    TextBox remark { Y = 160; Width = 400; Height = 30; function OnTouch() { ^.LookUp(Value); } }
    TextBox found { Y = 200; Width = 400; Height = 30; }
}
"""

NOTICE = """Form order {
    Width = 480; Height = 300;
    TextBox article { Width = 400; Height = 30; function OnTouch() {
        ^.stock.get(^.stock.createRequest("pieces", "SERVER"));
        //.notice.Visible = $TRUE;
    } }
    httpAsyncSession stock { function OnSessionEnd(e) {
        //.notice.Visible = $FALSE;
        ^.found.Value = ^.found.Value + ^.article.Value + ";";
        ^.article.Value = "";
    } }
    TextBox found { Y = 40; Width = 400; Height = 30; }
}
Dialog notice { Visible = $FALSE; Width = 200; Height = 100; }
"""


class TypingAhead:
    def __init__(self, desk, screen):
        self.desk, self.screen = desk, screen

    def steps(self):
        return [self.type_ahead, self.type_after_notices]

    def type_ahead(self):
        """An input method composes each word for the field that it is meant for."""
        desk, screen = self.desk, self.screen
        desk.environment.update(QT_IM_MODULE="ibus", IBUS_USE_PORTAL="1")
        desk.start("python3", "-B", HERE / "input_method.py")
        until("the input method", lambda: desk.session.name_has_owner("org.freedesktop.portal.IBus"))

        (desk.home / "order.ozr").write_text(FORM)
        process = desk.start_ours("yoxbrowser", desk.home / "order.ozr")
        fields = list(screen.main_window("yoxbrowser").all("text"))
        screen.focus(fields[0])
        left, top, *_ = fields[4].box()
        pace = "key", "--delay", 80
        screen.xdotool(*pace, *"tea", "Return", "Tab", *"12", "Tab", *"low", "Return", "Tab", *"35",
                       "mousemove", left + 8, top + 8, "click", 1, *pace, *"fresh", "Return", "Tab")
        until_equal("the fields", lambda: [field.text() for field in fields],
                    ["TEA", "12", "LOW", "35", "FRESH", "TEA;12;LOW;35;FRESH;"])
        screen.focus(fields[1])
        screen.xdotool(*pace, "6", "Tab", "Tab", *"78")  # over the shelf
        until_equal("the fields", lambda: [field.text() for field in fields],
                    ["TEA", "6", "LOW", "78", "FRESH", "TEA;12;LOW;35;FRESH;6;"])
        process.ends_well(lambda: screen.press("alt+F4"))

    def type_after_notices(self):
        """A notice that the server's quick answer takes away leaves the keys to the form."""
        desk, screen = self.desk, self.screen
        (desk.home / "notice.ozr").write_text(NOTICE.replace("SERVER", desk.server))
        process = desk.start_ours("yoxbrowser", desk.home / "notice.ozr")
        article, found = screen.main_window("yoxbrowser").all("text")
        screen.focus(article)
        for count in range(1, 6):
            # What comes sooner was meant for the notice.
            screen.xdotool("sleep", 0.5, "key", "--delay", 20, *"tea", "Return", "Return")
            until_equal("the articles", found.text, "TEA;" * count)
        process.ends_well(lambda: screen.press("alt+F4"))
