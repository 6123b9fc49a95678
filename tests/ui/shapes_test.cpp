#include "tests/ui/canvas.h"

#include "platform/ui/drawing/handles.h"

using namespace plat;

namespace {

constexpr COLORREF grayColor = RGB(225, 225, 225), redColor = RGB(255, 0, 0);

class ShapesTest : public ::testing::Test {
protected:
    ShapesTest() { SelectObject(canvas.dc, gray); }
    ~ShapesTest() override { DeleteObject(gray); }

    const HBRUSH gray = CreateSolidBrush(grayColor);
    Canvas canvas{10, 8};
    const std::map<COLORREF, char> names{{0, '#'}, {grayColor, '+'}, {redColor, 'r'}};
};

TEST_F(ShapesTest, RightAndBottomEdgesLieOutside) {
    Rectangle(canvas.dc, 1, 1, 5, 4);
    FillRect(canvas.dc, {6, 0, 8, 2}, gray);
    FrameRect(canvas.dc, {6, 4, 10, 8}, gray);
    EXPECT_EQ(canvas.Letters(names), "......++..\n"
                                     ".####.++..\n"
                                     ".#++#.....\n"
                                     ".####.....\n"
                                     "......++++\n"
                                     "......+..+\n"
                                     "......+..+\n"
                                     "......++++\n");
}

TEST_F(ShapesTest, RoundedShapesAreSymmetric) {
    RoundRect(canvas.dc, 0, 0, 10, 8, 6, 6);
    EXPECT_EQ(canvas.Letters(names), ".########.\n"
                                     "#++++++++#\n"
                                     "#++++++++#\n"
                                     "#++++++++#\n"
                                     "#++++++++#\n"
                                     "#++++++++#\n"
                                     "#++++++++#\n"
                                     ".########.\n");
    FillRect(canvas.dc, {0, 0, 10, 8}, GetStockObject(StockBrush::White));
    SelectObject(canvas.dc, GetStockObject(StockPen::Null));
    Ellipse(canvas.dc, 1, 1, 8, 8);
    EXPECT_EQ(canvas.Letters(names), "..........\n"
                                     "...+++....\n"
                                     "..+++++...\n"
                                     ".+++++++..\n"
                                     ".+++++++..\n"
                                     ".+++++++..\n"
                                     "..+++++...\n"
                                     "...+++....\n");
}

TEST_F(ShapesTest, LinesLeaveOutTheirLastPoint) {
    MoveToEx(canvas.dc, 0, 0);
    LineTo(canvas.dc, 4, 0);
    LineTo(canvas.dc, 4, 3);
    MoveToEx(canvas.dc, 9, 7);
    LineTo(canvas.dc, 5, 5);
    EXPECT_EQ(canvas.Letters(), "#####.....\n"
                                "....#.....\n"
                                "....#.....\n"
                                "..........\n"
                                "..........\n"
                                "..........\n"
                                "......##..\n"
                                "........##\n");
}

TEST_F(ShapesTest, FarAwayCoordinatesAreCutAtThePicture) {
    MoveToEx(canvas.dc, -2000000000, -2000000000);
    LineTo(canvas.dc, 2000000000, 2000000000);
    Rectangle(canvas.dc, 8, -2000000000, 2000000000, 2000000000);
    Ellipse(canvas.dc, -2000000000, -2000000000, 2000000000, -1000000000);
    EXPECT_EQ(canvas.Letters(names).substr(0, 22), "#.......#+\n.#......#+\n");
}

TEST_F(ShapesTest, GapsOfDottedLinesHaveTheBackgroundColor) {
    const HPEN dotted = CreatePen(PS_DOT, 1, 0);
    SelectObject(canvas.dc, dotted);
    MoveToEx(canvas.dc, 0, 0);
    LineTo(canvas.dc, 10, 0);
    SetBkMode(canvas.dc, OPAQUE);
    SetBkColor(canvas.dc, redColor);
    MoveToEx(canvas.dc, 0, 1);
    LineTo(canvas.dc, 10, 1);
    EXPECT_EQ(canvas.Letters(names).substr(0, 22), "###...###.\n###rrr###r\n");
    DeleteObject(dotted); // the context keeps its share
    MoveToEx(canvas.dc, 0, 2);
    LineTo(canvas.dc, 4, 2);
    EXPECT_EQ(canvas.Letters(names).substr(22, 10), "###r......");
}

TEST_F(ShapesTest, EdgesAreTwoPixelsThick) {
    const std::map<COLORREF, char> colors{
        {GetSysColor(COLOR_BTNSHADOW), 's'},   {GetSysColor(COLOR_3DDKSHADOW), 'd'},
        {GetSysColor(COLOR_3DLIGHT), 'l'},     {GetSysColor(COLOR_BTNHIGHLIGHT), 'h'},
        {GetSysColor(COLOR_WINDOWFRAME), 'f'}, {GetSysColor(COLOR_BTNFACE), '.'}};
    struct {
        UINT edge, flags;
        const char* letters;
    } const cases[] = {
        {EDGE_SUNKEN, 0, "ssssh\nsddlh\nsd.lh\nslllh\nhhhhh\n"},
        {EDGE_RAISED, 0, "hhhhd\nhllsd\nhl.sd\nhsssd\nddddd\n"},
        {EDGE_ETCHED, 0, "ssssh\nshhsh\nsh.sh\nssssh\nhhhhh\n"},
        {EDGE_BUMP, 0, "hhhhd\nhddld\nhd.ld\nhllld\nddddd\n"},
        {EDGE_SUNKEN, BF_SOFT, "ddddh\ndsslh\nds.lh\ndlllh\nhhhhh\n"},
        {EDGE_BUMP, BF_FLAT, "sssss\ns...s\ns...s\ns...s\nsssss\n"},
        {EDGE_SUNKEN, BF_MONO, "fffff\nfhhhf\nfh.hf\nfhhhf\nfffff\n"},
    };
    for (const auto& [edge, flags, letters] : cases) {
        Canvas small(5, 5);
        FillRect(small.dc, {0, 0, 5, 5}, GetSysColorBrush(COLOR_BTNFACE));
        RECT area{0, 0, 5, 5};
        DrawEdge(small.dc, area, edge, BF_RECT | BF_ADJUST | flags);
        EXPECT_EQ(small.Letters(colors), letters) << edge << " " << flags;
        EXPECT_EQ(area, (RECT{2, 2, 3, 3}));
    }
}

TEST_F(ShapesTest, WhatIsInvertedTwiceIsGone) {
    const std::string before = canvas.Letters(names);
    DrawFocusRect(canvas.dc, {1, 1, 9, 7});
    EXPECT_EQ(canvas.Letters().substr(11, 22), ".#.#.#.#..\n........#.\n");
    DrawFocusRect(canvas.dc, {1, 1, 9, 7});
    EXPECT_EQ(canvas.Letters(names), before);
}

TEST_F(ShapesTest, PatternBrushesStayWhereTheyAre) {
    const MemoryDc stripes(nullptr, OwnedBitmap(CreateDIBSection(8, 8, 1)));
    FillRect(stripes, {4, 0, 8, 8}, GetStockObject(StockBrush::White));
    const HBRUSH brush = CreatePatternBrush(stripes.Bitmap());
    SetTextColor(canvas.dc, 0);
    SetBkColor(canvas.dc, redColor);
    FillRect(canvas.dc, {1, 0, 10, 1}, brush);
    SetViewportOrg(canvas.dc, {2, 1});
    FillRect(canvas.dc, {0, 0, 8, 1}, brush);
    EXPECT_EQ(canvas.Letters(names).substr(0, 22), ".###rrrr##\n..##rrrr##\n");
    DeleteObject(brush);
}

TEST_F(ShapesTest, ClipsCountInPixelsAndTheirRectanglesWithTheOrigin) {
    const HRGN region = CreateRectRgn(0, 0, 5, 8);
    SetViewportOrg(canvas.dc, {2, 2});
    SelectClipRgn(canvas.dc, region); // not moved by the origin
    DeleteObject(region);
    ExcludeClipRect(canvas.dc, 0, 0, 1, 2); // moved
    IntersectClipRect(canvas.dc, -1, -1, 10, 4);
    RECT box;
    EXPECT_EQ(GetClipBox(canvas.dc, box), RegionKind::Complex);
    EXPECT_EQ(box, (RECT{-1, -1, 3, 4}));
    FillRect(canvas.dc, {-10, -10, 10, 10}, gray);
    EXPECT_EQ(canvas.Letters(names), "..........\n"
                                     ".++++.....\n"
                                     ".+.++.....\n"
                                     ".+.++.....\n"
                                     ".++++.....\n"
                                     ".++++.....\n"
                                     "..........\n"
                                     "..........\n");
    SelectClipRgn(canvas.dc, nullptr);
    const HRGN none = CreateRectRgn(0, 0, 1, 1);
    EXPECT_FALSE(GetClipRgn(canvas.dc, none));
    DeleteObject(none);
}

TEST_F(ShapesTest, RegionsMix) {
    const OwnedRegion disc(CreateRoundRectRgn(0, 0, 10, 10, 10, 10)), box(CreateRectRgn(5, 0, 10, 10));
    EXPECT_EQ(CombineRgn(disc, disc, box, RegionMix::Difference), RegionKind::Complex);
    SelectClipRgn(canvas.dc, disc);
    FillRect(canvas.dc, {0, 0, 10, 10}, GetStockObject(StockBrush::Black));
    EXPECT_EQ(canvas.Letters().substr(0, 22), "...##.....\n.####.....\n");
    EXPECT_EQ(CombineRgn(disc, disc, disc, RegionMix::Xor), RegionKind::Empty);
}

TEST_F(ShapesTest, PathsFillByTheirRuleAndBecomeClips) {
    const auto rings = [this] {
        BeginPath(canvas.dc);
        for (const int inset : {0, 2}) {
            MoveToEx(canvas.dc, inset, inset);
            LineTo(canvas.dc, 8 - inset, inset);
            LineTo(canvas.dc, 8 - inset, 8 - inset);
            LineTo(canvas.dc, inset, 8 - inset);
            CloseFigure(canvas.dc);
        }
        EndPath(canvas.dc);
    };
    rings();
    FillPath(canvas.dc);
    const std::string withHole = canvas.Letters(names);
    EXPECT_EQ(withHole.substr(0, 33), "++++++++..\n++++++++..\n++....++..\n");
    SetPolyFillMode(canvas.dc, WINDING);
    rings();
    FillPath(canvas.dc);
    EXPECT_EQ(canvas.Letters(names).substr(22, 10), "++++++++..");

    FillRect(canvas.dc, {0, 0, 10, 8}, GetStockObject(StockBrush::White));
    SetPolyFillMode(canvas.dc, ALTERNATE);
    rings();
    SelectClipPath(canvas.dc, RegionMix::Copy);
    FillRect(canvas.dc, {0, 0, 10, 8}, gray);
    EXPECT_EQ(canvas.Letters(names), withHole);
}

TEST_F(ShapesTest, TextInAPathBecomesAnOutline) {
    Canvas large(60, 30);
    LOGFONT font;
    font.height = 20;
    const FontInUse inUse(large.dc, font);
    BeginPath(large.dc);
    TextOut(large.dc, 10, 5, u"□");
    EndPath(large.dc);
    EXPECT_TRUE(large.Drawn().isEmpty());
    SelectClipPath(large.dc, RegionMix::Copy);
    FillRect(large.dc, {0, 0, 60, 30}, GetStockObject(StockBrush::Black));
    EXPECT_TRUE(QRect(10, 5, 20, 20).contains(large.Drawn()));
    EXPECT_GT(large.Drawn().width(), 12);
    EXPECT_EQ(GetPixel(large.dc, 20, 15), RGB(255, 255, 255)); // the hole
}

TEST_F(ShapesTest, PicturesTurnWithTheWorld) {
    const MemoryDc source(nullptr, SIZE{2, 1});
    SetPixel(source, 0, 0, redColor);
    SetPixel(source, 1, 0, RGB(225, 225, 225));
    SetWorldTransform(canvas.dc, {0, 1, -1, 0, 3, 1});
    StretchBlt(canvas.dc, {0, 0, 2, 1}, source, {0, 0, 2, 1}, SRCCOPY);
    SetWorldTransform(canvas.dc, {});
    EXPECT_EQ(canvas.Letters(names).substr(0, 44), "..........\n..r.......\n..+.......\n..........\n");
}

TEST_F(ShapesTest, TwoContextsOnOnePictureKeepTheirState) {
    Canvas shared(10, 2);
    const HDC memory = CreateCompatibleDC(shared.dc), second = CreateCompatibleDC(shared.dc);
    const HBITMAP bitmap = CreateCompatibleBitmap(shared.dc, 10, 2);
    SelectObject(memory, bitmap);
    SelectObject(second, bitmap);
    SetViewportOrg(memory, {1, 0});
    IntersectClipRect(second, 5, 0, 7, 1);
    FillRect(memory, {0, 0, 1, 1}, GetStockObject(StockBrush::White));
    FillRect(second, {0, 0, 10, 2}, GetStockObject(StockBrush::White));
    FillRect(memory, {1, 0, 2, 1}, GetStockObject(StockBrush::White));
    BitBlt(shared.dc, 0, 0, 10, 2, memory, -1, 0, SRCCOPY);
    EXPECT_EQ(shared.Letters(), "#..##..###\n##########\n");
    DeleteDC(memory);
    DeleteDC(second);
    DeleteObject(bitmap);
}

TEST_F(ShapesTest, ForeignPaintersKeepTheirPlaceAndClip) {
    QPainter painter(&canvas.Picture());
    painter.translate(1, 1);
    painter.setClipRect(0, 0, 8, 3);
    const HDC dc = WrapPainter(painter);
    FillRect(dc, {-5, 0, 2, 9}, gray);
    const HRGN right = CreateRectRgn(4, 0, 20, 2);
    SelectClipRgn(dc, right);
    DeleteObject(right);
    SetViewportOrg(dc, {4, 0});
    FillRect(dc, {-5, 0, 2, 9}, gray);
    DeleteDC(dc);
    painter.fillRect(6, 0, 20, 20, Qt::black);
    painter.end();
    EXPECT_EQ(canvas.Letters(names), "..........\n"
                                     ".++..++##.\n"
                                     ".++..++##.\n"
                                     ".++....##.\n"
                                     "..........\n"
                                     "..........\n"
                                     "..........\n"
                                     "..........\n");
}

TEST_F(ShapesTest, FinePicturesHaveSeveralPixelsToAUnit) {
    QImage fine(8, 4, QImage::Format_RGB32);
    fine.fill(Qt::white);
    fine.setDevicePixelRatio(2);
    const auto surface = std::make_shared<Surface>(fine);
    const HDC dc = OpenWindowDc({surface, QPoint(1, 0), QRect(0, 0, 4, 2)});
    FillRect(dc, {0, 1, 2, 2}, GetStockObject(StockBrush::Black));
    EXPECT_EQ(surface->Image().pixel(2, 2), 0xFF000000);
    EXPECT_EQ(surface->Image().pixel(1, 2), 0xFFFFFFFF);
    EXPECT_EQ(GetPixel(dc, 1, 1), 0u);

    const HDC memory = CreateCompatibleDC(dc);
    const HBITMAP bitmap = CreateCompatibleBitmap(memory, 4, 2);
    SelectObject(memory, bitmap);
    BitBlt(memory, 0, 0, 4, 2, dc, -1, 0, SRCCOPY);
    FillRect(dc, {-1, 0, 4, 2}, GetStockObject(StockBrush::White));
    BitBlt(dc, -1, -1, 4, 2, memory, 0, 0, SRCCOPY);
    EXPECT_EQ(GetPixel(dc, 0, 0), 0u);
    EXPECT_EQ(GetPixel(dc, 2, 0), RGB(255, 255, 255));
    EXPECT_EQ(GetDIBits(bitmap, 24).size(), 24u);
    DeleteDC(memory);
    DeleteDC(dc);
    DeleteObject(bitmap);
}

TEST_F(ShapesTest, SavedStateComesBack) {
    SetTextColor(canvas.dc, redColor);
    EXPECT_EQ(SaveDC(canvas.dc), 1);
    SetTextColor(canvas.dc, 0);
    SetViewportOrg(canvas.dc, {3, 3});
    EXPECT_TRUE(RestoreDC(canvas.dc, -1));
    EXPECT_EQ(GetTextColor(canvas.dc), redColor);
    EXPECT_EQ(GetViewportOrg(canvas.dc), POINT{});
    EXPECT_FALSE(RestoreDC(canvas.dc, -1));
}

} // namespace
