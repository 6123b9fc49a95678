#include "platform/base/system/clock.h"
#include "tests/svg/test_drawing.h"

#include <QPainter>
#include <array>
#include <gtest/gtest.h>

namespace {

constexpr uint32_t white = 0xFFFFFF, black = 0, red = 0xFF0000, blue = 0x0000FF, paleRed = 0xFF7F7F;
const std::string all = "<rect width='100' height='100' ";
const std::string redToBlue = "<stop offset='0' stop-color='red'/><stop offset='1' stop-color='blue'/>";

struct Probe {
    int x, y;
    uint32_t color;
};

bool IsNear(uint32_t a, uint32_t b) {
    return std::ranges::all_of(std::array{0, 8, 16}, [=](int shift) {
        return std::abs(int(a >> shift & 0xFF) - int(b >> shift & 0xFF)) <= 8;
    });
}

void ExpectPixels(std::initializer_list<std::pair<std::string, std::vector<Probe>>> cases) {
    for (const auto& [content, probes] : cases) {
        const SvgPixelBuffer picture = TestDrawing(TestDrawing::Wrapped(content)).Picture();
        for (const Probe& at : probes) {
            const uint32_t seen = picture.Row(at.y)[at.x];
            EXPECT_TRUE(IsNear(seen, at.color))
                << content << " at " << at.x << ',' << at.y << ": " << std::hex << seen;
        }
    }
}

std::string IdAt(const TestDrawing& drawing, double x, double y) {
    const xmlNode* node = drawing.svg->ElementFromPoint({x, y});
    return node ? static_cast<const xmlElement*>(node)->GetAttribute("id") : "";
}

xmlElement* ById(const TestDrawing& drawing, const std::string& id) {
    return static_cast<xmlElement*>(drawing.xml->SelectSingleNode("//*[@id='" + id + "']"));
}

} // namespace

TEST(SvgDrawing, ResolvesStyles) {
    ExpectPixels({
        {all + "fill='red' style='fill:blue'/>", {{5, 5, red}}},
        {all + "style='fill:red;fill:#00f;marker:url(#fill)'/>", {{5, 5, blue}}},
        {"<g fill='red'>" + all + "style='fill:;'/></g>", {{5, 5, red}}},
        {"<g fill='red'>" + all + "style='fill: ;'/></g>", {{5, 5, white}}},
        {"<a>" + all + "/></a><defs>" + all + "/></defs>", {{5, 5, white}}},
        {"<symbol>" + all + "/></symbol>", {{5, 5, black}}},
        {all + "fill-pattern='000F-red'/>", {{5, 4, black}, {5, 5, red}}},
        {"<svg width='100' height='100' viewBox='0 0 10 10'><rect width='5' height='5'/></svg>",
         {{45, 45, black}, {55, 45, white}}},
    });
}

TEST(SvgDrawing, DrawsOutlinesAsTransformed) {
    ExpectPixels({
        {"<path d='M0 0 L50 50' stroke='red' stroke-width='4'/>", {{25, 25, red}}},
        {"<circle cx='0.5' cy='0.5' r='0.4' transform='scale(100)'/>", {{76, 76, black}, {82, 82, white}}},
        {"<path d='M0 0 A5 5 0 0 0 10 0' transform='scale(10)'/>", {{50, 45, black}, {10, 45, white}}},
        {"<path d='M0 0H90V90H0ZM30 30H60V60H30Z' fill-rule='evenodd'/>", {{10, 10, black}, {45, 45, white}}},
        {"<line x2='100' y1='9' y2='9' stroke='red' stroke-width='4' stroke-dasharray='10 5' "
         "stroke-dashoffset='12'/>",
         {{1, 9, white}, {5, 9, red}, {15, 9, white}}},
        {"<image href='p' width='40' height='40' transform='translate(50) rotate(90)'/><image href='missing' "
         "width='99' height='99'/>",
         {{45, 5, red}, {15, 5, blue}, {60, 60, white}}},
        {all + "fill='lime'/><image href='p' width='40' height='40'/>", {{5, 5, red}, {35, 35, 0x00FF00}}},
    });
}

// At every scale of the screen.
TEST(SvgDrawing, PicturesFillThePixelsOfTheSameRectangle) {
    const std::string shapes[] = {"x='10' y='10' width='21' height='15'",
                                  "width='1' height='1' transform='matrix(21 0 0 15 10 10)'"};
    for (const double resolution : {76.8, 96.0, 120.0, 144.0}) {
        for (const std::string& shape : shapes) {
            const auto drawn = [&](const std::string& element) {
                const TestDrawing drawing(TestDrawing::Wrapped(element + ' ' + shape + "/>"), resolution);
                const SvgPixelBuffer picture = drawing.Picture();
                std::vector<plat::POINT> pixels;
                for (int y = 0; y < 100; ++y)
                    for (int x = 0; x < 100; ++x)
                        if ((picture.Row(y)[x] & white) == red) pixels.push_back({x, y});
                return pixels;
            };
            const auto expected = drawn("<rect fill='red'");
            EXPECT_FALSE(expected.empty());
            EXPECT_EQ(drawn("<image href='plain'"), expected) << shape << " at " << resolution;
        }
    }
}

TEST(SvgDrawing, StretchesLinesAndPlacesWithTheirTransforms) {
    const std::string square = "<defs><rect id='t' width='10' height='10'/></defs>";
    ExpectPixels({
        {"<line x2='10' y1='5' y2='5' stroke='red' transform='matrix(10 0 0 -10 0 100)'/>",
         {{50, 53, red}, {50, 58, white}}},
        {"<g transform='scale(5)'><line x2='20' y1='4' y2='4' stroke='red' stroke-dasharray='4 2' "
         "stroke-dashoffset='2' transform='scale(2)'/></g>",
         {{15, 40, red}, {30, 40, white}, {50, 40, red}}},
        {"<svg x='30' y='50%'><rect width='10' height='10'/></svg>", {{5, 5, white}, {35, 55, black}}},
        {square + "<use href='#t' x='20' y='10' transform='scale(2)'/>", {{25, 15, white}, {45, 25, black}}},
        {square + "<g transform='rotate(90)'><use href='#t' x='20' y='-50'/></g>", {{45, 25, black}}},
    });
}

TEST(SvgDrawing, DrawsLinesThatTurnBackAndCurvesThatReturn) {
    const std::string wall = "fill='none' stroke='red' stroke-width='8' ";
    ExpectPixels({
        {"<path d='M50 40V80V40' " + wall + "/>", {{50, 60, red}, {50, 30, white}, {50, 90, white}}},
        {"<path d='M20 20H80V80H20Z' " + wall + "/>", {{17, 17, red}, {83, 83, red}}},
        {"<path d='M50 10C120 90 -20 90 50 10' fill='red'/>", {{50, 50, red}}},
    });
}

TEST(SvgDrawing, DashesFollowTheirLine) {
    const std::string wide = "fill='none' stroke='red' stroke-width='8' ";
    ExpectPixels({
        {"<path d='M5 50H99' stroke-dasharray='0 20' stroke-linecap='round' " + wide + "/>",
         {{25, 50, red}, {28, 50, red}, {35, 50, white}}},
        {"<path d='M5.5 50H99' stroke-dasharray='0 20' " + wide + "/>", {{25, 50, white}, {26, 50, white}}},
        {"<path d='M-19995 50H99' stroke-dasharray='10 10' " + wide + "/>", {{10, 50, red}, {20, 50, white}}},
    });
    const auto drawn = [&](const std::string& path) {
        return TestDrawing(TestDrawing::Wrapped("<path " + path + wide + "/>")).Picture();
    };
    const auto isRed = [](uint32_t pixel) { return (pixel & white) == red; };
    // Each one of a tenth of a pixel, wherever it falls.
    EXPECT_EQ(std::ranges::count_if(drawn("d='M5 50H95' stroke-dasharray='0.1 4.2' ").Row(50), isRed), 21);
    const std::string curve = "d='M0 90C400 -200 -300 -200 100 90' ";
    const SvgPixelBuffer whole = drawn(curve), dashed = drawn(curve + "stroke-dasharray='9999 1' ");
    int beside = 0;
    for (size_t i = 0; i < whole.Pixels().size(); ++i) beside += whole.Pixels()[i] != dashed.Pixels()[i];
    EXPECT_LT(beside, 50);
}

TEST(SvgDrawing, DrawsRoundArcs) {
    const SvgPixelBuffer picture =
        TestDrawing(TestDrawing::Wrapped("<path d='M10 50A40 40 0 1 1 90 50A40 40 0 1 1 10 50Z' fill='none' "
                                         "stroke='black'/>"))
            .Picture();
    double farthest = 0;
    for (int y = 0; y < 100; ++y)
        for (int x = 0; x < 100; ++x)
            if ((picture.Row(y)[x] & white) == black)
                farthest = std::max(farthest, std::abs(std::hypot(x - 50, y - 50) - 40));
    EXPECT_LT(farthest, 0.75);
}

TEST(SvgDrawing, SetsTextAsItReads) {
    const std::pair<std::string, std::string> alike[] = {
        {"\n   one\n   two  \n", "one two"},
        {" one  two ", " one  two "},
        {"one\n<tspan>\n two</tspan>", "one two"},
        {"\n <tspan x='10' y='50'>\n one\n</tspan>\n", "one"},
        {"\n<tspan>out <tspan>inner</tspan> after</tspan>\n", "out inner after"},
        {"<tspan x='10'><tspan>a<![CDATA[<b>]]></tspan></tspan>", "a&lt;b>"},
        {"<tspan font-family=\"Nowhere, 'MS Mincho', serif\">one</tspan>",
         "<tspan font-family='Mincho'>one</tspan>"},
        {"<tspan font-family='Arial, sans-serif'>one</tspan>",
         "<tspan font-family='Liberation Sans'>one</tspan>"},
    };
    for (const auto& [source, plain] : alike) {
        const TestDrawing drawing(TestDrawing::Wrapped("<text id='a' x='10' y='50'>" + source +
                                                       "</text><text id='b' x='10' y='50'>" + plain +
                                                       "</text>"));
        const auto box = drawing.svg->GetElementBounds(ById(drawing, "a")),
                   wanted = drawing.svg->GetElementBounds(ById(drawing, "b"));
        EXPECT_TRUE(box == wanted) << source << ": " << box->width << ", not " << wanted->width;
    }
}

TEST(SvgDrawing, AlignsPiecesAsOneLine) {
    const auto left = [](const std::string& text) {
        const TestDrawing drawing(TestDrawing::Wrapped("<text id='a' y='50' " + text + "</text>"));
        return drawing.svg->GetElementBounds(ById(drawing, "a"))->x;
    };
    for (const std::string anchor : {"start", "middle", "end"}) {
        const std::string start = "x='90' text-anchor='" + anchor + "'>";
        const double whole = left(start + "12.50");
        EXPECT_EQ(left(start + "12<tspan>.50</tspan>"), whole) << anchor;
        EXPECT_EQ(left(start + "<tspan>12</tspan><tspan text-anchor='start'>.50</tspan>"), whole) << anchor;
        EXPECT_EQ(left(start + "<tspan x='95'>1</tspan><tspan x='90'>12.50</tspan>"), whole) << anchor;
    }
    EXPECT_EQ(left("x='20,40 60'>ABC"), left("x='20'>ABC"));
}

TEST(SvgDrawing, MultipliesOpacities) {
    const std::string half = "<mask id='m'><rect x='50' width='50' height='100' opacity='0.5'/></mask>";
    const std::string gradient =
        "<linearGradient id='g'><stop stop-color='red' stop-opacity='50%'/></linearGradient>";
    const std::string pattern = "<defs><pattern id='p' width='10' height='10'><rect width='5' height='10' "
                                "fill='red'/></pattern></defs>";
    ExpectPixels({
        {"<g opacity='0.5'>" + all + "fill='red' fill-opacity='50%'/></g>", {{5, 5, 0xFFBFBF}}},
        {all + "fill='red' stroke='red' stroke-width='20' stroke-opacity='0.5'/>",
         {{5, 50, paleRed}, {50, 50, red}}},
        {half + all + "fill='red' mask='url(#m)'/>", {{25, 5, white}, {75, 5, paleRed}}},
        {"<mask id='m' x='20' width='10'>" + all + "/></mask>" + all + "mask='url(#m)'/>",
         {{15, 5, white}, {25, 5, black}, {35, 5, white}}},
        {gradient + half + all + "fill='url(#g)' opacity='0.5' mask='url(#m)'/>", {{75, 5, 0xFFDFDF}}},
        {pattern + all + "fill='url(#p)' opacity='0.5'/>", {{12, 5, paleRed}, {17, 5, white}}},
        {pattern + all + "fill='blue'/>" + all + "fill='url(#p)'/>", {{12, 5, red}, {17, 5, white}}},
    });
}

TEST(SvgDrawing, PaintsPatternsOnAllSidesOfTheirOrigin) {
    const auto circle = [](const std::string& look) {
        return "<defs><pattern id='p' width='20' height='20' patternUnits='userSpaceOnUse'><rect width='10' "
               "height='20' fill='red' " +
               look + "/></pattern></defs><circle r='45' transform='translate(53 53)' fill='url(#p)'/>";
    };
    ExpectPixels({{circle(""), {{38, 50, red}, {48, 25, white}, {58, 25, red}, {78, 70, red}}},
                  {circle("opacity='0.5'"), {{38, 50, paleRed}, {48, 25, white}, {78, 70, paleRed}}}});
}

TEST(SvgDrawing, PaintsGradients) {
    ExpectPixels({
        {"<linearGradient id='g'>" + redToBlue + "</linearGradient>" + all + "style='fill:url(#g)'/>",
         {{0, 5, red}, {50, 5, 0x7F007F}, {99, 5, blue}}},
        {"<linearGradient id='g' x2='0' y2='1'>" + redToBlue +
             "</linearGradient><line x1='50' x2='50' y2='100' stroke='url(#g)' stroke-width='2'/>",
         {{50, 1, red}, {50, 99, blue}, {40, 50, white}}},
        {"<linearGradient id='g' spreadMethod='reflect'><stop stop-color='red'/><stop offset='.5' "
         "stop-color='blue'/></linearGradient>" +
             all + "fill='url(#g)'/>",
         {{50, 5, blue}, {75, 5, 0x7F007F}}},
        {"<radialGradient id='g'>" + redToBlue + "</radialGradient>" + all + "fill='url(#g)'/>",
         {{50, 49, red}, {2, 2, blue}}},
    });
    // Places in pixels are those of the shape, wherever its layer was moved.
    const std::string across = "<linearGradient id='g' x1='10' x2='40'>" + redToBlue + "</linearGradient>",
                      round = "<radialGradient id='g' cx='10' cy='10' fx='10' fy='10' r='5'>" + redToBlue +
                              "</radialGradient>";
    ExpectPixels({
        {across + all + "fill='url(#g)'/>", {{5, 5, red}, {25, 5, 0x7F007F}, {45, 5, blue}}},
        {across + "<g transform='scale(2)'>" + all + "fill='url(#g)'/></g>",
         {{15, 5, red}, {50, 5, 0x7F007F}, {85, 5, blue}}},
        {across + "<g transform='translate(100 50) rotate(90)'>" + all + "fill='url(#g)'/></g>",
         {{50, 55, red}, {50, 74, 0x7F007F}, {50, 95, blue}}},
        {round + "<g transform='translate(50 50)'><rect width='40' height='40' fill='url(#g)'/></g>",
         {{60, 59, red}, {52, 52, blue}}},
    });
}

TEST(SvgDrawing, KeepsClipsAndInheritsFromEachUse) {
    ExpectPixels({
        {"<clipPath id='a'><rect width='50' height='100'/></clipPath><clipPath id='b'><polygon points='0,0 "
         "900000,0 0,50'/></clipPath>"
         "<radialGradient id='g'>" +
             redToBlue + "</radialGradient><g clip-path='url(#a)'>" + all + "fill='url(#g)'/>" + all +
             "clip-path='url(#b)'/></g>",
         {{25, 25, black}, {75, 25, white}, {2, 98, blue}}},
        {"<defs fill='lime'><g id='t'><rect width='10' height='10'/></g></defs><use xlink:href='#t' "
         "fill='red'/><use href='t' x='20' fill='blue'/>",
         {{5, 5, red}, {25, 5, blue}}},
    });
}

// Both leave the upper left quarter of the square that names them, wherever they stand.
TEST(SvgDrawing, ClipsAndMasksCountWhereTheyAreNamed) {
    const std::string quarter = "<rect width='20' height='20'/>";
    const std::string servers[] = {"<clipPath id='c'>" + quarter + "</clipPath><mask id='m'>" + quarter +
                                       "</mask>",
                                   "<g transform='translate(9 60)'><clipPath id='c'>" + quarter +
                                       "</clipPath><mask id='m'>" + quarter + "</mask></g>"};
    const std::string square = "width='40' height='40' ";
    const std::string named[] = {
        "<rect " + square + "@/>",
        "<image href='plain' " + square + "@/>",
        "<text y='35' font-size='40' stroke='#f00' stroke-width='30' @>M</text>",
        "<g @><g transform='translate(-5 0)'><rect x='5' " + square + "/></g></g>",
        "<g @><use href='#s' x='-5'/></g>",
    };
    const std::vector<Probe> shown{{45, 25, red}, {45, 65, white}, {85, 25, white}, {85, 65, white}};
    for (const std::string& server : servers) {
        for (std::string shape : named) {
            for (const char* attribute : {"clip-path='url(#c)'", "mask='url(#m)'"}) {
                std::string content = server + "<defs><rect id='s' x='5' " + square +
                                      "/></defs><g fill='red' transform='translate(30 10) scale(2)'>" +
                                      shape + "</g>";
                content.replace(content.find('@'), 1, attribute);
                ExpectPixels({{content, shown}});
            }
        }
    }
    const TestDrawing drawing(TestDrawing::Wrapped(
        servers[1] +
        "<rect id='floor' width='100' height='100'/><g transform='translate(30 10)'><rect id='a' " + square +
        "clip-path='url(#c)'/><g clip-path='url(#c)'><rect id='b' y='10' " + square + "/></g></g>"));
    EXPECT_EQ(IdAt(drawing, 35, 15), "a");
    EXPECT_EQ(IdAt(drawing, 35, 25), "b");
    EXPECT_EQ(IdAt(drawing, 35, 35), "floor");
}

TEST(SvgDrawing, LeavesOutCopiesForTheirTimeButNotOnPaper) {
    const TestDrawing drawing(TestDrawing::Wrapped("<defs><rect id='r' width='40' height='40'/></defs><use "
                                                   "href='#r'/><rect x='60' width='40' height='40'/>"));
    const auto seen = [&](double seconds) {
        const SvgPixelBuffer picture({0, 0, 100, 100}, {SvgColor::white});
        drawing.svg->Render(picture.Dc(), seconds);
        return std::pair(picture.Row(5)[5] & white, picture.Row(5)[65] & white);
    };
    EXPECT_EQ(seen(0), std::pair(white, black));
    EXPECT_TRUE(drawing.svg->LacksCopies());
    EXPECT_EQ(seen(SvgDocument::longestWork), std::pair(black, black));
    EXPECT_FALSE(drawing.svg->LacksCopies());

    QImage page(100, 100, QImage::Format_RGB32);
    page.fill(Qt::white);
    QPainter painter(&page);
    drawing.svg->Render(plat::OwnedDc(plat::WrapPainter(painter)), 0);
    EXPECT_EQ(page.pixel(5, 5) & white, black);
}

TEST(SvgDrawing, CountsNothingButCopiesAgainstTheirTime) {
    std::string lines = "<path id='long' fill='none' stroke='red' d='M0 0";
    for (int i = 0; i < 5'000; ++i) lines += "L99 " + std::to_string(i % 99) + " 0 50";
    lines += "'/>";
    const std::string use = "<use href='#long'/>", small = "<defs><g id='dot'><rect/></g></defs>";
    double seconds = SvgDocument::longestWork, work = 0;
    const auto isWhole = [&](const std::string& content) {
        const SvgPixelBuffer picture({0, 0, 100, 100}, {SvgColor::white});
        const TestDrawing drawing(TestDrawing::Wrapped(content));
        const double start = plat::ThreadTime();
        drawing.svg->Render(picture.Dc(), seconds);
        work = plat::ThreadTime() - start;
        return !drawing.svg->LacksCopies();
    };
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(isWhole(lines)); // the first time, more is to do
    seconds = work / 4;                                      // on this machine, however busy it is
    EXPECT_TRUE(isWhole(small + lines + lines + "<use href='#dot'/>" + lines + "<use href='#dot'/>"));
    EXPECT_FALSE(isWhole("<defs>" + lines + "</defs>" + use + use));
}

TEST(SvgDrawing, DrawsFlatAndReversedTexts) {
    const std::string last = "<rect x='90' y='90' width='9' height='9' fill='blue'/>";
    for (const char* text :
         {"<text y='50' font-size='-2000' transform='scale(20 30)'>ab c</text>",
          "<text y='50' font-size='-900' transform='scale(2 1)'>ab c</text>",
          "<text y='50' font-size='1400' transform='scale(1 0.0015)'>ab c</text>",
          "<svg width='100' height='100' viewBox='0 0 1 -9'><text font-size='9'>ab</text></svg>"})
        ExpectPixels({{text + last, {{95, 95, blue}}}});
    const auto upsideDown =
        TestDrawing(TestDrawing::Wrapped("<text x='90' y='20' font-size='-60'>W</text>")).Picture();
    const auto isEmpty = [&](int y) {
        return std::ranges::all_of(upsideDown.Row(y),
                                   [](uint32_t pixel) { return (pixel & white) == white; });
    };
    EXPECT_TRUE(isEmpty(10) && !isEmpty(40));
}

TEST(SvgDrawing, CountsFromItsRootWhereverThatHangs) {
    const TestDrawing drawing("<svg width='100' height='100' clip-path='url(#c)'><clipPath id='c'><rect "
                              "width='50' height='50'/></clipPath>" +
                              all + "id='a'/></svg>");
    xmlElement& root = *drawing.xml->GetDocumentElement();
    const xmlRef<xmlElement> group = xmlAdopt(drawing.xml->CreateElement("g"));
    group->SetAttribute("transform", "scale(9)");
    drawing.xml->ReplaceChild(group.get(), &root);
    group->AppendChild(&root);
    EXPECT_EQ(IdAt(drawing, 20, 20) + IdAt(drawing, 60, 60), "a");
    EXPECT_EQ(drawing.Picture().Row(60)[60] & white, white);
}

TEST(SvgDrawing, AnswersWhatWouldNeverEnd) {
    std::string doubling = "<defs><rect id='u0' width='1' height='1'/>", deep;
    for (int i = 1; i < 40; ++i) {
        const std::string use = "<use href='#u" + std::to_string(i - 1) + "'/>";
        doubling += "<g id='u" + std::to_string(i) + "'>" + use + use + "</g>";
    }
    for (int i = 0; i < 100'000; ++i) deep += i < 50'000 ? "<g>" : i == 50'000 ? all + "/></g>" : "</g>";
    const std::string last = "<rect x='90' y='90' width='9' height='9' fill='blue'/>";
    const std::vector<Probe> goesOn{{95, 95, blue}};
    ExpectPixels({
        {doubling + "</defs><use href='#u39'/>" + last, goesOn},
        {deep + last, {{5, 5, white}, {95, 95, blue}}},
        {"<symbol id='s'><use href='#s'/></symbol><defs><use id='a' href='#b'/><use id='b' "
         "href='#a'/></defs><use href='#a'/>" +
             last,
         goesOn},
        {"<defs><pattern id='p' width='1' height='1'>" + all + "fill='url(#p)'/></pattern></defs>" + all +
             "fill='url(#p)'/>" + last,
         goesOn},
        {"<mask id='m'>" + all +
             "mask='url(#m)'/></mask><rect width='999999999999' height='999999999' mask='url(#m)'/>" + last,
         goesOn},
        {all + "fill='none' stroke='red' stroke-width='4' stroke-dasharray='0 0' "
               "stroke-dashoffset='99999999999'/>",
         {{50, 0, red}}},
        {"<circle r='99999999999' stroke='red' stroke-dasharray='1 1'/><text font-size='999999999' "
         "y='9'>W</text>" +
             last,
         goesOn},
    });
}

TEST(SvgDrawing, FindsAndMeasuresElements) {
    const TestDrawing drawing(TestDrawing::Wrapped(
        "<defs><rect id='t' width='10' height='10'/><g id='desk'><rect width='5' height='5'/><path/><line "
        "x1='10' x2='15' y1='5' y2='10'/></g></defs><rect id='floor' width='100' height='50'/>"
        "<g transform='translate(20,20)'><circle id='round' r='10'/></g><rect id='glass' width='9' "
        "height='9' opacity='.5'/>"
        "<polyline id='line' points='0,0 9,0 9,9'/><use id='use' href='#t' x='60' y='60'/>"
        "<use id='desks' href='#desk' x='70' y='10'/>"
        "<text id='text' x='40' y='90' font-size='20' text-anchor='end'>ab</text>"));
    EXPECT_EQ(IdAt(drawing, 20, 20), "round");
    EXPECT_EQ(IdAt(drawing, 29, 29), "floor");
    EXPECT_EQ(IdAt(drawing, 7, 2), "floor");
    EXPECT_EQ(IdAt(drawing, 65, 65), "t");
    EXPECT_EQ(IdAt(drawing, 30, 80), "text");
    EXPECT_EQ(IdAt(drawing, 45, 80), "");
    EXPECT_EQ(drawing.svg->GetElementBounds(ById(drawing, "round")), (SvgBox{9.5, 9.5, 21, 21}));
    EXPECT_EQ(drawing.svg->GetElementBounds(ById(drawing, "use")), (SvgBox{59.5, 59.5, 11, 11}));
    EXPECT_FALSE(drawing.svg->GetElementBounds(ById(drawing, "line")));
    EXPECT_FALSE(drawing.svg->GetElementBounds(ById(drawing, "desk")));
    EXPECT_EQ(drawing.svg->GetElementBounds(ById(drawing, "desks")), (SvgBox{69.5, 9.5, 16, 11}));
    EXPECT_EQ(IdAt(drawing, 83, 15), "desk");

    // Another holder at another resolution, and a tree that changes in between.
    const auto twice = SvgDocument::FromXml(drawing.xml.get());
    twice->SetResolution({192, 192});
    twice->Prepare();
    EXPECT_EQ(twice->GetElementBounds(ById(drawing, "round")), (SvgBox{19, 19, 42, 42}));
    EXPECT_EQ(IdAt(drawing, 20, 20), "round");
    xmlNode* target = ById(drawing, "t");
    xmlAdopt(target->parentNode()->RemoveChild(target));
    drawing.svg->Prepare();
    EXPECT_EQ(IdAt(drawing, 65, 65), "");
}

TEST(SvgDrawing, GrowsWholeWithItsResolution) {
    const TestDrawing drawing(
        TestDrawing::Wrapped(
            "<unknown/><svg transform='translate(10 20)'><rect id='r' width='10' height='10'/></svg>"),
        192);
    EXPECT_EQ(drawing.svg->GetElementBounds(ById(drawing, "r")), (SvgBox{19, 39, 22, 22}));
}

TEST(SvgDrawing, KeepsTurnedShapesInPlaceWhenWidthsGrowMore) {
    for (const std::string turn :
         {"matrix(0,1,-1,0,50,0)", "translate(50,0) rotate(90)", "rotate(90 25 25)"}) {
        const std::string content = "<text id='plain'>four</text><g transform='" + turn +
                                    "'><rect id='r' width='40' height='10'/><circle id='c' cx='20' cy='30' "
                                    "r='5'/><text id='turned'><tspan>fo</tspan>ur</text></g></svg>";
        const std::string name = "<svg xmlns='http://www.w3.org/2000/svg' ";
        const TestDrawing onDevice(name + "width='100' height='100'>" + content),
            inView(name + "width='200' height='100' viewBox='0 0 100 100'>" + content);
        onDevice.svg->SetResolution({192, 96});
        onDevice.svg->Prepare();
        for (const TestDrawing* drawing : {&onDevice, &inView}) {
            const auto expectAt = [&](double x, double y, const std::string& id) {
                EXPECT_EQ(IdAt(*drawing, x, y), id) << turn << ' ' << x << ',' << y;
            };
            expectAt(83, 37, "r"), expectAt(77, 15, ""), expectAt(95, 43, "");
            expectAt(46, 20, "c"), expectAt(50, 20, ""), expectAt(40, 26, "c"), expectAt(40, 30, "");
            const auto plain = drawing->svg->GetElementBounds(ById(*drawing, "plain")),
                       turned = drawing->svg->GetElementBounds(ById(*drawing, "turned"));
            EXPECT_NEAR(turned->width, plain->height, 2) << turn;
            EXPECT_NEAR(turned->height, plain->width, 2) << turn;
        }
    }
}

TEST(SvgDrawing, KeepsLinesAndCirclesWhenWidthsGrowMore) {
    const auto lines = [](const std::string& id, const std::string& first) {
        return "<text id='" + id + "' transform='translate(50) rotate(45)'>" + first +
               "<tspan x='0' dy='20'>end</tspan></text>";
    };
    const TestDrawing drawing("<svg xmlns='http://www.w3.org/2000/svg' width='200' height='100' viewBox='0 0 "
                              "100 100'>" +
                              lines("short", "a") + lines("long", "a longer line") +
                              "<svg width='200' height='100' viewBox='0 0 50 50' transform='rotate(30)'>"
                              "<circle id='c' cx='20' cy='20' r='9'/></svg></svg>");
    const auto bounds = [&](const char* id) { return *drawing.svg->GetElementBounds(ById(drawing, id)); };
    EXPECT_EQ(bounds("short").x, bounds("long").x);
    EXPECT_NEAR(bounds("c").width, bounds("c").height, 0.5);
}

TEST(SvgDrawing, PrintsWhatTheScreenShows) {
    const TestDrawing drawing(TestDrawing::Wrapped(
        "<rect width='50' height='100' fill='blue'/><defs><rect id='r' width='40' height='20' "
        "fill='red'/></defs>"
        "<use href='#r' x='30' y='30' opacity='.5'/><rect x='60' y='30' width='5' height='60'/>"));
    drawing.svg->SetOrigin({-10, 5});
    QImage page(100, 100, QImage::Format_RGB32);
    page.fill(Qt::white);
    {
        QPainter painter(&page);
        ASSERT_TRUE(drawing.svg->Render(plat::OwnedDc(plat::WrapPainter(painter))));
    }
    const SvgPixelBuffer screen = drawing.Picture();
    EXPECT_TRUE(IsNear(page.pixel(45, 45), paleRed));
    EXPECT_TRUE(std::ranges::equal(
        screen.Pixels(), std::span(reinterpret_cast<const uint32_t*>(page.constBits()), 100 * 100)));
}
