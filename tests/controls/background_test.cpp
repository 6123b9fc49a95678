#include "engine/display/container/ozr_container.h"
#include "tests/display/form_fixture.h"
#include <QTest>

namespace {

constexpr char drawing[] = R"(xml <<- <svg>
    <rect id="red" x="10" y="20" width="40" height="30" fill="red"/>
    <rect id="far" x="10" y="500" width="40" height="30" fill="blue"/>
    <image x="60" y="0" width="9" height="9" href="missing.png"/></svg> ->>)";

class Background : public FormTest {
protected:
    void OpenPage(const std::string& page, const std::string& path) {
        OpenSource("Form main { Width = 240; Height = 300; " + page + " }");
        Run("var d = " + std::string(drawing) + "; " + path + ".BgPattern = d;");
        path_ = path;
    }
    std::string IdAt(int x, int y) {
        Run("var e = " + path_ + ".GetSvgElementAt(" + std::to_string(x) + ", " + std::to_string(y) +
            R"(); print(e == null ? "-" : e.getAttribute("id"));)");
        return std::exchange(printed, {});
    }
    QColor ColorAt(int x, int y) {
        const QImage picture = plat::Grab(Find(path_).GetWindowHandle());
        return picture.pixelColor(QPoint(x, y) * picture.devicePixelRatio());
    }

    std::string path_;
};

TEST_F(Background, ShowsAndAnswersInUnitsWhateverTheQualityAndScale) {
    OpenPage("Form plan { Width = 200; Height = 200; BgColor = $WHITE; }", "//.main.plan");
    for (const char* change : {"BgHighQuality = true", "HorizontalScale = 2", "BgHighQuality = false"}) {
        Run("//.main.plan." + std::string(change) + ";");
        EXPECT_EQ(IdAt(11, 21) + IdAt(49, 49) + IdAt(51, 21), "redred-") << change;
        // The bounds take in the room of a stroke.
        Run("var p = //.main.plan; var b = p.GetSvgElementBounds(p.GetSvgElementAt(11, 21));"
            "print(Math.ceil(b.left), Math.ceil(b.top), Math.floor(b.width / 5), Math.floor(b.height / 5));");
        EXPECT_EQ(std::exchange(printed, {}), "10 20 8 6") << change;
    }
    EXPECT_EQ(ColorAt(15, 30), Qt::white);
    EXPECT_EQ(ColorAt(95, 30), Qt::red);
    Run("//.main.plan.BgPattern = null;");
    EXPECT_EQ(ColorAt(95, 30), Qt::white);
    EXPECT_EQ(IdAt(11, 21), "-");
}

TEST_F(Background, ScrollsWithATabPage) {
    OpenPage("TabFrame tabs { Width = 200; Height = 200; TabForm page { Label last { Y = 900; Width = 9; "
             "Height = 9; } } }",
             "//.main.tabs.page");
    EXPECT_EQ(ColorAt(20, 30), Qt::red);
    {
        const OzrContext::Locked locked(device->Context());
        static_cast<OzrContainer&>(Find(path_)).DoScroll(true, OzrContainer::ScrollStep::To, 480);
    }
    plat::Settle();
    EXPECT_EQ(ColorAt(20, 30), Qt::blue);
    EXPECT_EQ(IdAt(20, 510), "far");
}

TEST_F(Background, IsWholeRightAfterADrawingWithoutEnd) {
    std::string endless = "<circle id='u0' r='90' stroke='red'/>",
                copies = "<circle id='c' r='90' stroke='red'/></defs>";
    for (int i = 1; i < 40; ++i) {
        const std::string use = "<use href='#u" + std::to_string(i - 1) + "'/>";
        endless += "<g id='u" + std::to_string(i) + "'>" + use + use + "</g>";
    }
    for (int i = 0; i < 2'000; ++i) copies += "<use href='#c'/>";
    OpenSource("Form main { Width = 240; Height = 300; Form endless { Width = 99; Height = 99; }"
               "Form plan { X = 100; Width = 99; Height = 99; } }");
    Run("var d = xml <<- <svg><defs>" + endless +
        "</defs><use href='#u39'/></svg> ->>; //.main.endless.BgPattern = d;");
    Run("var d = xml <<- <svg><defs>" + copies +
        "<defs><rect id='r' width='40' height='40' fill='lime'/></defs>"
        "<use href='#r'/></svg> ->>; //.main.plan.BgPattern = d;");
    path_ = "//.main.plan";
    // A slow machine leaves the last copy to one of the later looks.
    EXPECT_TRUE(QTest::qWaitFor([&] { return ColorAt(20, 20) == QColor("lime"); }, 60'000));
}

TEST_F(Background, RefusesWhatIsNoDocumentAndIgnoresOtherDocuments) {
    OpenPage("", "//.main");
    EXPECT_NE(ErrorOf("//.main.BgPattern = new Number"), "");
    EXPECT_EQ(IdAt(11, 21), "-");
    Run("var d = xml <<- <html><svg><rect width='99' height='99'/></svg></html> ->>; //.main.BgPattern = d;");
    EXPECT_EQ(IdAt(11, 21), "-");
}

} // namespace
