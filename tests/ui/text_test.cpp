#include "tests/ui/canvas.h"

#include <algorithm>
#include <cmath>
#include <thread>

using namespace plat;

namespace {

LOGFONT Face(TextView name, int height, int weight = 400) {
    LOGFONT font;
    font.face = name;
    font.height = height;
    font.weight = weight;
    return font;
}

TEST(FontsTest, TheMainFacesAreInstalled) {
    EXPECT_TRUE(CheckFonts());
}

TEST(FontsTest, HeightIsThatOfTheCellOrOfTheEmSquare) {
    Canvas canvas(10, 10);
    struct {
        LOGFONT font;
        int height, ascent, average;
    } const cases[] = {
        {Face(u"ＭＳ ゴシック", 16), 16, 14, 8},       {Face(u"ＭＳ ゴシック", -16), 16, 14, 8},
        {Face(u"ＭＳ Ｐゴシック", 32), 32, 28, 13},    {Face(u"ＭＳ 明朝", -13, 700), 13, 11, 8},
        {Face(u"Times New Roman", -100), 111, 89, 55}, {Face(u"Times New Roman", 111), 111, 89, 55},
    };
    for (const auto& [font, height, ascent, average] : cases) {
        const FontInUse inUse(canvas.dc, font);
        const TEXTMETRIC metrics = GetTextMetrics(canvas.dc);
        EXPECT_EQ(metrics.height, height);
        EXPECT_EQ(metrics.ascent, ascent);
        EXPECT_EQ(metrics.ascent + metrics.descent, metrics.height);
        EXPECT_EQ(metrics.aveCharWidth, average);
    }
}

TEST(FontsTest, AdvancesAreWholeAndAddUp) {
    Canvas canvas(10, 10);
    struct {
        LOGFONT font;
        TextView text;
        int width;
    } const cases[] = {
        {Face(u"ＭＳ ゴシック", 16), u"ab漢字", 48},
        {Face(u"ＭＳ ゴシック", 13), u"ab漢", 27}, // half widths round up
        {Face(u"ＭＳ ゴシック", 16, 700), u"ab漢字", 52},
        {Face(u"ＭＳ Ｐゴシック", 32), u"\u3000", 21},
        {Face(u"ＭＳ Ｐゴシック", 32), u"0M", 40},
        {Face(u"Courier New", -20), u"iiWW", 48},
        {Face(u"ＭＳ ゴシック", 16), u"", 0},
    };
    for (const auto& [font, text, width] : cases) {
        const FontInUse inUse(canvas.dc, font);
        EXPECT_EQ(GetTextExtent(canvas.dc, text).cx, width) << font.height << " " << font.weight;
    }
    LOGFONT wide = Face(u"ＭＳ ゴシック", 16);
    wide.width = 12;
    const FontInUse inUse(canvas.dc, wide);
    EXPECT_EQ(GetTextExtent(canvas.dc, u"a漢").cx, 36);
}

TEST(FontsTest, JapaneseUsersSeeABackslashAsAYenSign) {
    const auto drawn = [](TextView text) {
        Canvas canvas(40, 20);
        TextOut(canvas.dc, 0, 0, text);
        return canvas.Picture();
    };
    EXPECT_EQ(drawn(u"\\5"), drawn(u"\u00A55"));
    SetLocaleId(1033);
    EXPECT_NE(drawn(u"\\5"), drawn(u"\u00A55"));
    SetLocaleId(1041);
}

// Full blocks fill their cells, so that the drawn width can be seen.
TEST(FontsTest, TextIsDrawnAsWideAsItIsMeasured) {
    for (const int size : {12, 13, 16, 24}) {
        for (const int weight : {400, 700}) {
            Canvas canvas(400, 60);
            const FontInUse inUse(canvas.dc, Face(u"ＭＳ ゴシック", size, weight));
            const int width = GetTextExtent(canvas.dc, u"漢ab漢").cx;
            TextOut(canvas.dc, 10, 10, u"漢ab漢■");
            const QRect all = canvas.Drawn();
            FillRect(canvas.dc, {0, 0, 10 + width, 60}, GetStockObject(StockBrush::White));
            const QRect block = canvas.Drawn();
            Canvas alone(400, 60);
            const FontInUse again(alone.dc, Face(u"ＭＳ ゴシック", size, weight));
            TextOut(alone.dc, 10 + width, 10, u"■");
            EXPECT_EQ(block, alone.Drawn()) << size << " " << weight;
            EXPECT_EQ(all.right(), block.right());
        }
    }
}

TEST(TextOutTest, AlignmentCountsFromTheGivenPoint) {
    Canvas canvas(200, 60);
    const FontInUse inUse(canvas.dc, Face(u"ＭＳ ゴシック", 16));
    const auto drawnWith = [&canvas](UINT align) {
        FillRect(canvas.dc, {0, 0, 200, 60}, GetStockObject(StockBrush::White));
        SetTextAlign(canvas.dc, align);
        TextOut(canvas.dc, 100, 30, u"■■");
        return canvas.Drawn();
    };
    const QRect plain = drawnWith(TA_LEFT | TA_TOP);
    EXPECT_TRUE(QRect(100, 30, 32, 16).contains(plain));
    EXPECT_EQ(drawnWith(TA_RIGHT), plain.translated(-32, 0));
    EXPECT_EQ(drawnWith(TA_CENTER), plain.translated(-16, 0));
    EXPECT_EQ(drawnWith(TA_BASELINE), plain.translated(0, -14));
    EXPECT_EQ(drawnWith(TA_BOTTOM), plain.translated(0, -16));
}

TEST(TextOutTest, GivenAdvancesAndExtraSpacesMoveTheCharacters) {
    Canvas canvas(200, 30);
    const FontInUse inUse(canvas.dc, Face(u"ＭＳ ゴシック", 16));
    const auto lastBegins = [&canvas](TextView text, std::span<const int> advances = {}) {
        FillRect(canvas.dc, {0, 0, 200, 30}, GetStockObject(StockBrush::White));
        ExtTextOut(canvas.dc, 0, 0, 0, nullptr, text, advances);
        return canvas.Drawn().right();
    };
    const int plain = lastBegins(u"a ■");
    const int advances[] = {20, 30, 16};
    EXPECT_EQ(lastBegins(u"a ■", advances), plain + 34);
}

TEST(TextOutTest, OpaqueTextFillsItsCell) {
    Canvas canvas(60, 30);
    const FontInUse inUse(canvas.dc, Face(u"ＭＳ ゴシック", 16));
    SetBkMode(canvas.dc, OPAQUE);
    SetBkColor(canvas.dc, RGB(255, 255, 0));
    TextOut(canvas.dc, 5, 5, u"ab");
    EXPECT_EQ(canvas.Drawn(), QRect(5, 5, 16, 16));
}

TEST(TextOutTest, GlyphsHaveOutlinesWithOneControlPoint) {
    Canvas canvas(10, 10);
    const FontInUse inUse(canvas.dc, Face(u"Times New Roman", -2048));
    const std::vector<GlyphStep> outline = GetGlyphOutline(canvas.dc, 'o');
    const auto curves = std::count_if(outline.begin(), outline.end(),
                                      [](const GlyphStep& step) { return step.kind == GlyphStep::Curve; });
    const auto moves = std::count_if(outline.begin(), outline.end(),
                                     [](const GlyphStep& step) { return step.kind == GlyphStep::Move; });
    EXPECT_EQ(moves, 2);
    EXPECT_GT(curves, 7);
    for (const GlyphStep& step : outline) {
        // At this size the font's own whole numbers come back.
        EXPECT_NEAR(step.controlX, std::round(step.controlX), 0.02);
        EXPECT_LT(step.y, 40);
    }
    EXPECT_TRUE(GetGlyphOutline(canvas.dc, ' ').empty());
}

class DrawTextTest : public ::testing::Test {
protected:
    DrawTextTest() : inUse(canvas.dc, Face(u"ＭＳ ゴシック", 10)) {}

    // Half-width letters are 5 wide, full-width ones and lines 10.
    SIZE Measure(TextView text, int width, UINT format) {
        RECT area{3, 4, 3 + width, 5};
        const int height = DrawText(canvas.dc, text, area, format | DT_CALCRECT);
        EXPECT_EQ(height, area.Height());
        EXPECT_EQ(area.left, 3);
        EXPECT_EQ(area.top, 4);
        return {area.Width(), area.Height()};
    }
    QRect Draw(TextView text, RECT area, UINT format) {
        FillRect(canvas.dc, {0, 0, 200, 100}, GetStockObject(StockBrush::White));
        DrawText(canvas.dc, text, area, format);
        return canvas.Drawn();
    }

    Canvas canvas{200, 100};
    const FontInUse inUse;
};

TEST_F(DrawTextTest, LinesBreakAtBlanksAndBetweenFullWidthCharacters) {
    struct {
        TextView text;
        int room;
        UINT format;
        SIZE size;
    } const cases[] = {
        {u"one two", 100, 0, {35, 10}},
        {u"one two", 20, DT_WORDBREAK, {15, 20}},
        {u"one two", 20, DT_WORDBREAK | DT_SINGLELINE, {35, 10}}, // one line wins
        {u"one  two", 25, DT_WORDBREAK, {15, 20}},                // blanks hang over the edge
        {u"漢字漢字", 25, DT_WORDBREAK, {20, 20}},
        {u"ab漢字", 25, DT_WORDBREAK, {20, 20}},
        {u"ｱｲｳｴｵ", 10, DT_WORDBREAK, {25, 10}}, // half-width: one word
        {u"unbreakable a", 20, DT_WORDBREAK, {55, 20}},
        {u"unbreakable a", 20, DT_WORDBREAK | DT_EDITCONTROL, {20, 40}},
        {u"漢", 3, DT_WORDBREAK | DT_EDITCONTROL, {10, 10}}, // never an empty line
        {u"a\r\nbcd\ne\r", 100, 0, {15, 30}},
        {u"a\n\nb", 100, DT_WORDBREAK, {5, 30}},
        {u"a\tb", 100, DT_EXPANDTABS, {45, 10}},
        {u"", 100, 0, {0, 0}},
    };
    for (const auto& [text, room, format, size] : cases) {
        EXPECT_EQ(Measure(text, room, format), size) << testing::PrintToString(Text(text)) << " " << format;
    }
}

TEST_F(DrawTextTest, AnAmpersandMarksTheNextLetter) {
    EXPECT_EQ(Measure(u"&Save && go", 200, 0).cx, 45);
    EXPECT_EQ(Measure(u"&Save && go", 200, DT_NOPREFIX).cx, 55);
    EXPECT_EQ(Measure(u"end&", 200, 0).cx, 15);
    // The line under the letter is as wide as the letter.
    const QRect marked = Draw(u"a &b", {0, 0, 100, 20}, 0);
    EXPECT_EQ(marked.bottom(), 9);
    int dark = 0;
    for (int x = 0; x < 200; ++x) dark += qGray(canvas.Picture().pixel(x, 9)) == 0;
    EXPECT_EQ(dark, 5);
    EXPECT_EQ(GetPixel(canvas.dc, 10, 9), 0u);
}

TEST_F(DrawTextTest, MiddleAndBottomCountWithOneLineOnly) {
    const RECT area{10, 10, 110, 60};
    const QRect plain = Draw(u"■", area, DT_SINGLELINE);
    EXPECT_EQ(Draw(u"■", area, DT_SINGLELINE | DT_VCENTER), plain.translated(0, 20));
    EXPECT_EQ(Draw(u"■", area, DT_SINGLELINE | DT_BOTTOM), plain.translated(0, 40));
    EXPECT_EQ(Draw(u"■", area, DT_VCENTER), plain);
    EXPECT_EQ(Draw(u"■", area, DT_CENTER), plain.translated(45, 0));
    EXPECT_EQ(Draw(u"■", area, DT_RIGHT), plain.translated(90, 0));
}

TEST_F(DrawTextTest, OutputIsCutAtTheRectangle) {
    EXPECT_TRUE(QRect(10, 10, 12, 5).contains(Draw(u"■■■", {10, 10, 22, 15}, 0)));
    const QRect oneLine = Draw(u"■", {0, 0, 10, 15}, 0);
    EXPECT_GT(Draw(u"■■", {0, 0, 10, 15}, DT_WORDBREAK).bottom(), oneLine.bottom());
    EXPECT_EQ(Draw(u"■■", {0, 0, 10, 15}, DT_WORDBREAK | DT_EDITCONTROL), oneLine);
    const HRGN none = CreateRectRgn(0, 0, 1, 1);
    EXPECT_FALSE(GetClipRgn(canvas.dc, none)); // the clip is as it was
    DeleteObject(none);
}

TEST_F(DrawTextTest, LongLinesEndWithDots) {
    EXPECT_EQ(Measure(u"much too long", 50, DT_SINGLELINE | DT_END_ELLIPSIS).cx, 50);
    EXPECT_EQ(Measure(u"short", 50, DT_SINGLELINE | DT_END_ELLIPSIS).cx, 25);
    EXPECT_EQ(Measure(u"x", 2, DT_SINGLELINE | DT_END_ELLIPSIS).cx, 15);
}

TEST_F(DrawTextTest, TurnedTextTurnsAboutItsUpperLeftCorner) {
    LOGFONT font = Face(u"ＭＳ ゴシック", 10);
    font.escapement = 900;
    const FontInUse upwards(canvas.dc, font);
    const QRect up = Draw(u"■■■", {50, 20, 60, 90}, DT_SINGLELINE | DT_VCENTER);
    EXPECT_TRUE(QRect(50, 20, 10, 30).contains(up)); // from the middle up
    font.escapement = 2700;
    const FontInUse downwards(canvas.dc, font);
    const QRect down = Draw(u"■■■", {50, 20, 90, 90}, DT_SINGLELINE | DT_RIGHT);
    EXPECT_TRUE(QRect(50, 20, 10, 30).contains(down));
    EXPECT_GT(down.height(), 25);
}

TEST_F(DrawTextTest, DisabledTextIsCarvedIn) {
    FillRect(canvas.dc, {0, 0, 200, 100}, GetSysColorBrush(COLOR_BTNFACE));
    DrawDisabledText(canvas.dc, u"■", {10, 10, 30, 30}, 0);
    EXPECT_EQ(GetPixel(canvas.dc, 15, 15), GetSysColor(COLOR_BTNSHADOW));
    EXPECT_EQ(GetTextColor(canvas.dc), 0u);
}

TEST_F(DrawTextTest, AnotherThreadDrawsTheSame) {
    const auto draw = [](QImage& result) {
        const HDC dc = CreateCompatibleDC(nullptr);
        const HBITMAP bitmap = CreateCompatibleBitmap(dc, 120, 40);
        SelectObject(dc, bitmap);
        FillRect(dc, {0, 0, 120, 40}, GetStockObject(StockBrush::White));
        RoundRect(dc, 0, 0, 120, 40, 10, 10);
        {
            const FontInUse font(dc, Face(u"Times New Roman", 16, 700));
            RECT area{5, 5, 115, 35};
            DrawText(dc, u"Text 文字", area, DT_CENTER);
        }
        const std::vector<std::byte> rows = GetDIBits(bitmap, 32);
        result = QImage(reinterpret_cast<const uchar*>(rows.data()), 120, 40, QImage::Format_RGB32).copy();
        DeleteDC(dc);
        DeleteObject(bitmap);
    };
    QImage here, first, second;
    std::thread one([&] { draw(first); }), two([&] { draw(second); });
    draw(here);
    one.join();
    two.join();
    EXPECT_EQ(here, first);
    EXPECT_EQ(here, second);
}

} // namespace
