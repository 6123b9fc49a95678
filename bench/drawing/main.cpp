// Draws one sheet with everything the drawing calls can do, to be looked at, and times the common ones.
#include "bench/measure.h"
#include "platform/ui/drawing/gdi.h"
#include "platform/ui/drawing/handles.h"
#include "platform/ui/drawing/text.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/surface.h"

#include <QApplication>
#include <cstdlib>

using namespace plat;

namespace {

constexpr int surfaceWidth = 1100, surfaceHeight = 900;

class Sheet {
public:
    explicit Sheet(double ratio)
        : surface_(std::make_shared<Surface>(MakePicture(ratio))),
          dc(OpenWindowDc({surface_, {}, QRect(0, 0, surfaceWidth, surfaceHeight)})) {
        FillRect(dc, {0, 0, surfaceWidth, surfaceHeight}, GetSysColorBrush(COLOR_BTNFACE));
        SetBkMode(dc, TRANSPARENT);
    }
    ~Sheet() { DeleteDC(dc); }
    bool Save(const QString& path) const { return surface_->Image().save(path); }

private:
    static QImage MakePicture(double ratio) {
        QImage picture(QSize(surfaceWidth, surfaceHeight) * ratio, QImage::Format_RGB32);
        picture.setDevicePixelRatio(ratio);
        return picture;
    }

    const std::shared_ptr<Surface> surface_;

public:
    const HDC dc;
};

void Write(HDC dc, const RECT& area, TextView text, UINT format, const LOGFONT& description) {
    const HFONT font = CreateFontIndirect(description);
    const HFONT old = SelectObject(dc, font);
    RECT place = area;
    DrawText(dc, text, place, format);
    SelectObject(dc, old);
    DeleteObject(font);
}

void Label(HDC dc, int x, int y, TextView text) {
    TextOut(dc, x, y, text);
}

void DrawEdges(HDC dc) {
    constexpr std::pair<UINT, TextView> edges[] = {
        {EDGE_SUNKEN, u"sunken"}, {EDGE_RAISED, u"raised"}, {EDGE_ETCHED, u"etched"}, {EDGE_BUMP, u"bump"}};
    constexpr std::pair<UINT, TextView> looks[] = {
        {0, u"normal"}, {BF_SOFT, u"soft"}, {BF_FLAT, u"flat"}, {BF_MONO, u"mono"}};
    for (int row = 0; row < 4; ++row) {
        Label(dc, 10, 36 + row * 34, edges[row].second);
        for (int column = 0; column < 4; ++column) {
            if (!row) Label(dc, 70 + column * 60, 8, looks[column].second);
            RECT area{70 + column * 60, 28 + row * 34, 120 + column * 60, 54 + row * 34};
            DrawEdge(dc, area, edges[row].first, BF_RECT | looks[column].first);
        }
    }
}

void DrawControls(HDC dc) {
    constexpr UINT states[] = {0,
                               DFCS_CHECKED,
                               DFCS_CHECKED | DFCS_INACTIVE,
                               DFCS_CHECKED | DFCS_PUSHED,
                               DFCS_CHECKED | DFCS_FLAT,
                               DFCS_CHECKED | DFCS_MONO};
    constexpr FrameControl kinds[] = {FrameControl::Check,      FrameControl::Radio,
                                      FrameControl::ScrollUp,   FrameControl::ScrollDown,
                                      FrameControl::ScrollLeft, FrameControl::ScrollRight,
                                      FrameControl::ComboArrow};
    for (int kind = 0; kind < 7; ++kind) {
        for (int state = 0; state < 6; ++state) {
            const int x = 320 + state * 24, y = 10 + kind * 22, size = kind < 2 ? 14 : 17;
            DrawFrameControl(dc, {x, y, x + size, y + size}, kinds[kind], states[state]);
        }
    }
}

void DrawShapes(HDC dc) {
    const HBRUSH face = CreateSolidBrush(RGB(225, 225, 225)), blue = CreateSolidBrush(RGB(150, 190, 240));
    const HPEN line = CreatePen(PS_SOLID, 1, RGB(173, 173, 173)), dashed = CreatePen(PS_DASH, 1, 0),
               dotted = CreatePen(PS_DOT, 1, 0), thick = CreatePen(PS_SOLID, 5, RGB(200, 60, 60));
    SelectObject(dc, face);
    int x = 480;
    for (const HPEN pen : {line, dashed, dotted, thick}) {
        SelectObject(dc, pen);
        Rectangle(dc, x, 10, x + 60, 40);
        RoundRect(dc, x, 50, x + 60, 80, 20, 20);
        SelectObject(dc, blue);
        Ellipse(dc, x, 90, x + 60, 120);
        Ellipse(dc, x, 130, x + 30, 160);
        MoveToEx(dc, x + 34, 130);
        LineTo(dc, x + 60, 160);
        Polygon(dc, {{x + 45, 128}, {x + 62, 132}, {x + 58, 146}});
        SelectObject(dc, face);
        x += 75;
    }
    SelectObject(dc, GetStockObject(StockPen::Black));
    const int sizes[] = {3, 4, 5, 6, 7, 8, 9, 10, 12, 14, 16, 20};
    for (const int size : sizes) {
        Ellipse(dc, x, 10, x + size, 10 + size);
        RoundRect(dc, x, 40, x + 18, 40 + size, size, size);
        x += 20;
        if (x > 970) break;
    }
    DrawFocusRect(dc, {790, 70, 850, 100});
    for (const HPEN pen : {line, dashed, dotted, thick}) DeleteObject(pen);
    SelectObject(dc, GetStockObject(StockBrush::White));
    for (const HBRUSH brush : {face, blue}) DeleteObject(brush);
}

void DrawPatterns(HDC dc) {
    const MemoryDc checkers(dc, OwnedBitmap(CreateDIBSection(8, 8, 1)));
    DrawChecker(checkers, {0, 0, 8, 8}, RGB(255, 255, 255));
    const HBRUSH pattern = CreatePatternBrush(checkers.Bitmap());
    SetTextColor(dc, RGB(200, 0, 0));
    FillRect(dc, {860, 70, 920, 100}, pattern);
    SetTextColor(dc, 0);
    DeleteObject(pattern);

    // A star, filled by both rules, and a curve.
    SelectObject(dc, GetStockObject(StockBrush::Gray));
    for (const int mode : {ALTERNATE, WINDING}) {
        const int x = mode == ALTERNATE ? 790 : 850;
        SetPolyFillMode(dc, mode);
        Polygon(dc, {{x + 25, 110}, {x + 40, 155}, {x, 127}, {x + 50, 127}, {x + 10, 155}});
    }
    const HPEN round = ExtCreatePen(PS_GEOMETRIC | PS_ENDCAP_ROUND, 6, RGB(0, 120, 0));
    SelectObject(dc, round);
    BeginPath(dc);
    MoveToEx(dc, 915, 150);
    PolyBezierTo(dc, {{930, 90}, {950, 180}, {980, 115}});
    EndPath(dc);
    StrokePath(dc);
    SelectObject(dc, GetStockObject(StockPen::Black));
    DeleteObject(round);
}

void DrawFaces(HDC dc) {
    constexpr TextView sample = u"AaBbij 012 &Ag 日本語 ｶﾅ カナ 漢字、";
    constexpr TextView faces[] = {u"ＭＳ ゴシック",   u"ＭＳ 明朝",   u"ＭＳ Ｐゴシック", u"ＭＳ Ｐ明朝",
                                  u"Times New Roman", u"Courier New", u"Tahoma",          u""};
    int y = 180;
    for (const TextView face : faces) {
        LOGFONT font;
        font.face = face;
        int x = 10;
        for (const int height : {12, 13, 16}) {
            font.height = height;
            font.weight = 400;
            Write(dc, {x, y, x + 400, y + 20}, sample, DT_SINGLELINE, font);
            font.weight = 700;
            Write(dc, {x, y + 18, x + 400, y + 38}, sample, DT_SINGLELINE, font);
            x += 330;
        }
        y += 40;
    }
}

void DrawBoxed(HDC dc, const RECT& area, TextView text, UINT format, const LOGFONT& font = {}) {
    FrameRect(dc, {area.left - 1, area.top - 1, area.right + 1, area.bottom + 1},
              GetSysColorBrush(COLOR_BTNSHADOW));
    Write(dc, area, text, format, font);
}

void DrawLayouts(HDC dc) {
    constexpr TextView wrappedText = u"Words that are &wrapped at blanks, 全角文字はどこでも改行できます。";
    constexpr TextView longWord = u"Unbreakablewordsstickout or are cut. Last line";
    DrawBoxed(dc, {10, 510, 130, 580}, wrappedText, DT_WORDBREAK);
    DrawBoxed(dc, {140, 510, 260, 580}, wrappedText, DT_WORDBREAK | DT_CENTER);
    DrawBoxed(dc, {270, 510, 390, 580}, wrappedText, DT_WORDBREAK | DT_RIGHT);
    DrawBoxed(dc, {400, 510, 480, 550}, longWord, DT_WORDBREAK);
    DrawBoxed(dc, {490, 510, 570, 550}, longWord, DT_WORDBREAK | DT_EDITCONTROL);
    DrawBoxed(dc, {580, 510, 690, 530}, u"centre && middle", DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    DrawBoxed(dc, {580, 535, 690, 555}, u"bottom & right",
              DT_SINGLELINE | DT_RIGHT | DT_BOTTOM | DT_NOPREFIX);
    DrawBoxed(dc, {580, 560, 690, 580}, u"much too long for this box", DT_SINGLELINE | DT_END_ELLIPSIS);
    DrawBoxed(dc, {700, 510, 860, 550}, u"a\tb\tc\r\nlonger\tx\ty", DT_EXPANDTABS);
    DrawDisabledText(dc, u"Disabled text 使用不可", {700, 560, 860, 580}, DT_SINGLELINE);

    LOGFONT font;
    font.height = 16;
    for (const int turn : {0, 900, 1800, 2700}) {
        font.escapement = turn;
        const HFONT turned = CreateFontIndirect(font);
        SelectObject(dc, turned);
        SetTextAlign(dc, TA_BASELINE);
        TextOut(dc, 1000, 590, u"  Turned");
        SetTextAlign(dc, TA_LEFT);
        SelectObject(dc, HFONT(nullptr));
        DeleteObject(turned);
    }
    font = {};
    font.underline = font.strikeOut = true;
    font.height = 24;
    Write(dc, {10, 590, 200, 620}, u"Lines 線", 0, font);
    font.underline = font.strikeOut = false;
    font.width = 20;
    Write(dc, {150, 590, 400, 620}, u"Wide 幅広", 0, font);
    font.width = 6;
    Write(dc, {400, 590, 600, 620}, u"Narrow 幅狭", 0, font);
    font.width = 0;
    font.italic = true;
    Write(dc, {600, 590, 800, 620}, u"Slanted 斜体", 0, font);
    font.italic = false;
    font.height = 60;
    font.face = u"ＭＳ 明朝";
    const HFONT large = CreateFontIndirect(font);
    SelectObject(dc, large);
    SelectObject(dc, GetStockObject(StockBrush::LightGray));
    BeginPath(dc);
    TextOut(dc, 10, 630, u"Path 道筋");
    EndPath(dc);
    StrokeAndFillPath(dc);
    SelectObject(dc, HFONT(nullptr));
    DeleteObject(large);
}

void DrawCopies(HDC dc) {
    const HDC memory = CreateCompatibleDC(dc);
    const HBITMAP bitmap = CreateCompatibleBitmap(dc, 140, 70);
    SelectObject(memory, bitmap);
    BitBlt(memory, 0, 0, 140, 70, dc, 480, 10, SRCCOPY);
    BitBlt(dc, 300, 630, 140, 70, memory, 0, 0, SRCCOPY);
    StretchBlt(dc, {450, 630, 590, 665}, memory, {0, 0, 140, 70}, SRCCOPY);
    SetStretchBltMode(dc, HALFTONE);
    StretchBlt(dc, {450, 668, 590, 703}, memory, {0, 0, 140, 70}, SRCCOPY);
    StretchBlt(dc, {600, 630, 810, 735}, memory, {0, 0, 140, 70}, SRCCOPY);
    StretchBlt(dc, {960, 630, 820, 700}, memory, {0, 0, 140, 70}, SRCCOPY);
    DeleteDC(memory);
    DeleteObject(bitmap);
}

void Time(HDC dc) {
    Measure("500 labels of 12 characters", 20, [dc] {
        for (int i = 0; i < 500; ++i) {
            RECT area{i % 10 * 90, i / 10 * 16, i % 10 * 90 + 90, i / 10 * 16 + 16};
            FillRect(dc, area, GetSysColorBrush(COLOR_BTNFACE));
            DrawText(dc, u"見出し Label 14", area, DT_WORDBREAK | DT_EXPANDTABS);
        }
    });
    Measure("10000 single pixels", 20, [dc] {
        for (int i = 0; i < 10000; ++i) SetPixel(dc, i % 100 * 2, i / 100, 0);
    });
    Measure("500 rounded buttons", 20, [dc] {
        for (int i = 0; i < 500; ++i) RoundRect(dc, i, 0, i + 80, 24, 10, 10);
    });
}

} // namespace

// Arguments: a file for the sheet, and how many pixels a unit has.
int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    if (!CheckFonts()) return 1;
    Sheet sheet(argc > 2 ? std::max(1.0, std::atof(argv[2])) : 1);
    DrawEdges(sheet.dc);
    DrawControls(sheet.dc);
    DrawShapes(sheet.dc);
    DrawPatterns(sheet.dc);
    DrawFaces(sheet.dc);
    DrawLayouts(sheet.dc);
    DrawCopies(sheet.dc);
    if (argc > 1 && !sheet.Save(QString::fromLocal8Bit(argv[1]))) return 1;
    Time(sheet.dc);
    return 0;
}
