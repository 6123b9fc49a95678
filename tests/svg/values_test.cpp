#include "platform/base/text/codepage.h"
#include "svg/document/print_tiles.h"
#include "svg/geometry/svg_color.h"
#include "svg/geometry/svg_path_data.h"
#include "svg/resources/svg_font.h"
#include "svg/tree/svg_length.h"

#include <gtest/gtest.h>

TEST(SvgColor, ReadsAllForms) {
    const std::pair<const char*, uint32_t> cases[] = {{"#f00", 0xFF0000},
                                                      {"ff0000", 0xFF0000},
                                                      {"RED", 0xFF0000},
                                                      {"#1234", 0x001234},
                                                      {"#12345678", 0x123456},
                                                      {"fed", 0xFFEEDD},
                                                      {"RGB(1, 2,3", 0x010203},
                                                      {"rgb(7)", 0x070000},
                                                      {"rgb(100%, 50%, 0%)", 0xFF7F00},
                                                      {"rgb(100%, 50%)", 0xFFFFFF},
                                                      {"RGB(100%,0%,0%)", 0x640000},
                                                      {"darkslategrey", 0x2F4F4F},
                                                      {"transparent", 0xFFFFFF},
                                                      {"dark red", 0xFFFFFF},
                                                      {"#", 0xFFFFFF},
                                                      {"rgba(255,0,0,1)", 0xFF0000},
                                                      {"rgba(0, 99, 0, 50%)", 0x006300},
                                                      {"rgba(100%,0%,0%,1)", 0xFF0000}};
    for (const auto& [text, rgb] : cases) EXPECT_EQ(SvgColor::Parse(text).rgb, rgb) << text;
}

TEST(SvgUnits, ScalesAllButTheMeasuresOfTheWorld) {
    const SvgUnits units{.resolution = {192, 192}, .viewScale = {2, 2}, .whole = {400, 0}};
    const std::pair<const char*, double> cases[] = {
        {"10", 40},  {"12pt", 12 * 384 / 72.27}, {"1in", 192}, {" 25.4mm ", 192}, {"5 mm", 5}, {"2em", 2},
        {"50%", 200}};
    for (const auto& [text, pixels] : cases)
        EXPECT_NEAR(units.ToPixels(text, SvgDirection::Horizontal), pixels, 1e-6) << text;
}

TEST(SvgUnits, ReadsTransformLists) {
    const std::pair<const char*, SvgPoint> images[] = {{"translate(10)", {11, 2}},
                                                       {"translate(10,20) scale(2)", {12, 24}},
                                                       {"scale(0)", {1, 2}},
                                                       {"rotate(1.9)", {1, 2}},
                                                       {"rotate(359)", {1, 2}},
                                                       {"rotate(90 10 0)", {8, -9}},
                                                       {"skewX(30) translate(5 5)", {6, 7}},
                                                       {"translate (5)", {1, 2}},
                                                       {"scale(3) translate(5 5", {3, 6}},
                                                       {"matrix(1 2 3 4 5 6)", {12, 16}}};
    for (const auto& [text, image] : images) {
        const SvgMatrix matrix = SvgUnits().ParseTransform(text);
        EXPECT_NEAR((matrix.TransformPoint({1, 2}) + matrix.translation - image).Length(), 0, 1e-6) << text;
    }
}

TEST(SvgPath, ReadsPathData) {
    const std::pair<const char*, SvgBox> cases[] = {{"M10 10 20 20 30,40", {10, 10, 20, 30}},
                                                    {"m10 10 20 20", {10, 10, 20, 20}},
                                                    {"M0 0 L10-20-30-40", {0, -20, 10, 20}},
                                                    {"M 10 10 h 5 v 5 h -5 z m 20 0 l 5 5", {10, 10, 25, 5}},
                                                    {"M0 0 Q 10 10 20 0 T 40 0", {0, -10, 40, 20}},
                                                    {"M1e2 5 10 20", {100, 5, 0, 0}},
                                                    {"M0 0 A50 50 0 0 1 100 0", {0, -50, 100, 50}},
                                                    {"M0 0 A49.9 49.9 0 0 0 100 0", {0, 0, 100, 50}},
                                                    {"M0 0 A20 20 0 0 0 100 0", {0, 0, 100, 0}},
                                                    {"M0 0 A50 50 0 1 1 50 50", {0, -50, 100, 100}},
                                                    {"M0 0 A50 20 90 0 1 0 100", {0, 0, 20, 100}}};
    for (const auto& [data, box] : cases) {
        SvgPath path;
        ParsePathData(data, {1, 1}, path);
        const SvgBox bounds = path.GetBounds();
        const SvgPoint corner{bounds.x - box.x, bounds.y - box.y},
            size{bounds.width - box.width, bounds.height - box.height};
        EXPECT_LT(corner.Length() + size.Length(), 0.5) << data;
    }
}

TEST(SvgFont, IsAsWideUnderATransformAsWithoutOne) {
    constexpr double pixel = 722.7 / 96;
    const auto meanWidth = [](double pixels, double scaleX, double scaleY) {
        return SvgFont({.size = pixels * pixel, .scaleX = scaleX, .scaleY = scaleY})
            .GetTextMetrics()
            .aveCharWidth;
    };
    EXPECT_EQ(meanWidth(3, 10, 10), meanWidth(30, 1, 1));
    EXPECT_EQ(meanWidth(3, 20, 10), meanWidth(60, 1, 1));
    EXPECT_EQ(meanWidth(3.4, 10, 20), meanWidth(34, 1, 1));
}

TEST(SvgFont, MeasuresTheKnownFacesByTables) {
    const auto width = [](const char16_t* face, const char16_t* text, int weight = 400) {
        const SvgFont font({.face = plat::ToNarrow(face), .size = 32 * 722.7 / 96, .weight = weight});
        return std::lround(font.MeasureText(plat::ToNarrow(text)).width);
    };
    EXPECT_EQ(width(u"Gothic", u"ABあ"), 64);
    EXPECT_EQ(width(u"Mincho", u"AB", 700), 34);
    EXPECT_EQ(width(u"ＭＳ Ｐゴシック", u" Mi　あアーｱ漢"), 10 + 24 + 7 + 21 + 30 + 29 + 31 + 20 + 32);
    EXPECT_EQ(width(u"ＭＳ Ｐ明朝", u"Miあー"), 26 + 8 + 28 + 32);
    EXPECT_EQ(width(u"Times New Roman", u"M i0", 700), 31 + 8 + 9 + 16);
    EXPECT_EQ(width(u"Courier New", u"ab"), 38);
    EXPECT_EQ(SvgFont({.letterSpacing = 10}).GetCharacterAdvances(plat::ToNarrow(u"Aあい")),
              (std::vector{8, 0, 15, 0, 14}));
}

TEST(PrintTiles, MergesGathersAndCuts) {
    using Rects = std::vector<plat::RECT>;
    EXPECT_EQ(BuildPrintTiles({{0, 0, 10, 10}, {10, 0, 20, 10}, {0, 0, 10, 10}}), (Rects{{0, 0, 20, 10}}));
    EXPECT_EQ(BuildPrintTiles({{100, 100, 150, 150}, {1000, 1000, 1050, 1050}}),
              (Rects{{100, 100, 1050, 1050}}));
    EXPECT_EQ(BuildPrintTiles({{0, 0, 3000, 1000}}), (Rects{{0, 0, 2353, 1000}, {2353, 0, 3000, 1000}}));
}
