#include "platform/ui/drawing/handles.h"
#include "platform/ui/drawing/imagelist.h"
#include "platform/ui/drawing/pictures.h"
#include "tests/ui/canvas.h"

#include <QBuffer>
#include <tiffio.h>

using namespace plat;

namespace {

constexpr COLORREF redColor = RGB(255, 0, 0), greenColor = RGB(0, 255, 0), blueColor = RGB(0, 0, 255);
const std::map<COLORREF, char> names{{0, '#'}, {redColor, 'r'}, {greenColor, 'g'}, {blueColor, 'b'}};

std::vector<std::byte> ToBytes(std::initializer_list<int> values) {
    std::vector<std::byte> bytes;
    for (const int value : values) bytes.push_back(static_cast<std::byte>(value));
    return bytes;
}

std::vector<std::byte> Encode(const QImage& image, const char* format) {
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    EXPECT_TRUE(image.save(&buffer, format));
    const auto* data = reinterpret_cast<const std::byte*>(bytes.constData());
    return {data, data + bytes.size()};
}

QImage Sample() {
    QImage image(3, 2, QImage::Format_ARGB32);
    image.fill(qRgba(255, 0, 0, 255));
    image.setPixel(1, 0, qRgba(0, 255, 0, 255));
    image.setPixel(2, 1, qRgba(0, 0, 255, 0)); // clear
    return image;
}

QImage PictureOf(int width, std::initializer_list<QRgb> pixels) {
    const auto height = static_cast<int>(pixels.size()) / width;
    return QImage(reinterpret_cast<const uchar*>(pixels.begin()), width, height, QImage::Format_RGB32).copy();
}

MemoryDc ContextWith(const QImage& picture) {
    const SIZE size{picture.width(), picture.height()};
    MemoryDc dc(nullptr, OwnedBitmap(CreateDIBSection(size.cx, size.cy, 32)));
    DrawPicture(dc, {0, 0, size.cx, size.cy}, picture);
    return dc;
}
constexpr QRgb red = qRgb(255, 0, 0), green = qRgb(0, 255, 0), blue = qRgb(0, 0, 255), black = qRgb(0, 0, 0);

TEST(BitmapTest, RowsComeBottomFirstBlueGreenRed) {
    const MemoryDc memory = ContextWith(PictureOf(3, {black, qRgb(255, 255, 255), black, blue, green, red}));
    const std::vector<std::byte> rows = ToBytes({255, 0, 0, 0,   255, 0,   0, 0, 255, 0, 0, 0, // bottom
                                                 0,   0, 0, 255, 255, 255, 0, 0, 0,   0, 0, 0});
    EXPECT_EQ(GetDIBits(memory.Bitmap(), 24), rows);
    EXPECT_EQ(GetDIBits(memory.Bitmap(), 32), ToBytes({255, 0, 0, 0, 0,   255, 0,   0, 0, 0, 255, 0, //
                                                       0,   0, 0, 0, 255, 255, 255, 0, 0, 0, 0,   0}));
    Canvas canvas(4, 3);
    BitBlt(canvas.dc, 1, 1, 3, 2, memory, 0, 0, SRCCOPY);
    EXPECT_EQ(canvas.Letters(names), "....\n.#.#\n.bgr\n");
}

TEST(BitmapTest, ContextsWithoutABitmapDrawNothing) {
    const HDC dc = CreateCompatibleDC(nullptr);
    for (const auto& [width, height] : {std::pair{0, 5}, {5, -1}, {30000, 30000}}) {
        const HBITMAP bitmap = CreateCompatibleBitmap(dc, width, height);
        EXPECT_EQ(bitmap, nullptr);
        SelectObject(dc, bitmap);
        Rectangle(dc, 0, 0, 5, 5);
        TextOut(dc, 0, 0, u"text");
        EXPECT_TRUE(GetDIBits(bitmap, 24).empty());
        DeleteObject(bitmap);
    }
    DeleteDC(dc);
}

TEST(BitmapTest, CopiesStretchMirrorAndMix) {
    Canvas canvas(8, 2);
    const MemoryDc source = ContextWith(PictureOf(2, {red, green}));
    StretchBlt(canvas.dc, {0, 0, 4, 1}, source, {0, 0, 2, 1}, SRCCOPY);
    StretchBlt(canvas.dc, {8, 0, 4, 1}, source, {0, 0, 2, 1}, SRCCOPY);
    StretchBlt(canvas.dc, {0, 1, 1, 2}, source, {1, 0, 2, 1}, SRCCOPY);
    EXPECT_EQ(canvas.Letters(names), "rrggggrr\ng.......\n");

    FillRect(canvas.dc, {0, 1, 8, 2}, GetStockObject(StockBrush::Black));
    BitBlt(canvas.dc, 1, 0, 7, 1, canvas.dc, 0, 0, SRCCOPY); // over itself
    BitBlt(canvas.dc, 0, 1, 8, 1, canvas.dc, 0, 0, SRCPAINT);
    EXPECT_EQ(canvas.Letters(names), "rrrggggr\nrrrggggr\n");
    BitBlt(canvas.dc, 0, 1, 8, 1, canvas.dc, 2, 0, SRCPAINT);
    EXPECT_EQ(GetPixel(canvas.dc, 1, 1), RGB(255, 255, 0));
}

TEST(BitmapTest, SmoothReductionMixesAllPixels) {
    Canvas canvas(1, 1), large(8, 8);
    FillRect(large.dc, {0, 0, 8, 4}, GetStockObject(StockBrush::Black));
    SetStretchBltMode(canvas.dc, HALFTONE);
    StretchBlt(canvas.dc, {0, 0, 1, 1}, large.dc, {0, 0, 8, 8}, SRCCOPY);
    EXPECT_NEAR(GetRValue(GetPixel(canvas.dc, 0, 0)), 127, 2);
}

TEST(PicturesTest, PngKeepsItsTransparentPlaces) {
    PictureFormat format;
    const QImage picture = LoadPicture(Encode(Sample(), "PNG"), &format);
    EXPECT_EQ(format, PictureFormat::Png);
    EXPECT_EQ(picture, Sample().convertToFormat(QImage::Format_ARGB32_Premultiplied));

    QImage gray(1, 1, QImage::Format_Grayscale16);
    gray.fill(QColor(128, 128, 128));
    EXPECT_EQ(LoadPicture(Encode(gray, "PNG")).pixel(0, 0), 0xFF808080);
    QImage bits(9, 1, QImage::Format_Mono);
    bits.fill(1);
    EXPECT_EQ(LoadPicture(Encode(bits, "PNG")).pixel(8, 0), 0xFFFFFFFF);
}

// A whole TIFF file in memory: one strip of RGB, top row first.
std::vector<std::byte> SmallTiff() {
    std::vector<std::byte> file = ToBytes({'I', 'I', 42, 0, 8, 0, 0, 0, 8, 0});
    const auto entry = [&file](int tag, int type, int count, int value) {
        for (const auto& [number, size] : {std::pair{tag, 2}, {type, 2}, {count, 4}, {value, 4}}) {
            for (int i = 0; i < size; ++i) file.push_back(static_cast<std::byte>(number >> (8 * i)));
        }
    };
    constexpr int pixelsEnd = 8 + 2 + 8 * 12 + 4;
    entry(256, 3, 1, 2); // 2 wide
    entry(257, 3, 1, 2); // 2 high
    entry(258, 3, 1, 8);
    entry(262, 3, 1, 2); // RGB
    entry(273, 4, 1, pixelsEnd);
    entry(277, 3, 1, 3);
    entry(278, 3, 1, 2);
    entry(279, 4, 1, 12);
    file.resize(pixelsEnd);
    for (const std::byte b : ToBytes({255, 0, 0, 0, 255, 0, 0, 0, 255, 0, 0, 0})) file.push_back(b);
    return file;
}

TEST(PicturesTest, OtherFormatsAreFoundByTheirContent) {
    PictureFormat format;
    const QImage tiff = LoadPicture(SmallTiff(), &format);
    EXPECT_EQ(format, PictureFormat::Tiff);
    ASSERT_EQ(tiff.size(), QSize(2, 2));
    EXPECT_EQ(tiff.pixel(1, 0), 0xFF00FF00);
    EXPECT_EQ(tiff.pixel(0, 1), 0xFF0000FF);
    EXPECT_EQ(LoadPicture(Encode(Sample().convertToFormat(QImage::Format_RGB32), "BMP"), &format).pixel(1, 0),
              0xFF00FF00);
    EXPECT_EQ(format, PictureFormat::Other);
    EXPECT_TRUE(LoadPicture({}, &format).isNull());
    EXPECT_EQ(format, PictureFormat::Unknown);
    EXPECT_TRUE(LoadPicture(ToBytes({1, 2, 3, 4, 5, 6, 7, 8, 9})).isNull());
    // A drawing could name a private picture, or a pipe that never answers.
    const std::string_view drawing = "<svg xmlns='http://www.w3.org/2000/svg' width='2' height='2'/>";
    EXPECT_TRUE(LoadPicture(std::as_bytes(std::span(drawing))).isNull());
}

TEST(PicturesTest, DamagedFilesAreRefusedOrReadInPart) {
    // Qt tells of each damage.
    const QtMessageHandler print =
        qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) {});
    for (const auto& good :
         {Encode(Sample(), "PNG"), SmallTiff(), Encode(Sample(), "BMP"), Encode(Sample(), "JPG")}) {
        for (size_t i = 0; i < good.size(); ++i) {
            EXPECT_LE(LoadPicture(std::span(good).first(i)).width(), 3);
            std::vector<std::byte> damaged = good;
            damaged[i] ^= std::byte(0xFF);
            LoadPicture(damaged);
        }
    }
    QImage wide(40000, 1, QImage::Format_Mono);
    wide.fill(0);
    EXPECT_TRUE(LoadPicture(Encode(wide, "PNG")).isNull());
    qInstallMessageHandler(print);
}

TEST(ImageListTest, PicturesBecomeCellsWithTransparentPlaces) {
    const QImage strip = PictureOf(4, {red, green, blue, red});
    const HIMAGELIST list = CreateImageList(2, 1, true);
    AddPicture(list, strip, redColor);
    AddPicture(list, strip, greenColor);
    Canvas canvas(8, 1);
    for (const int cell : {0, 1, 2})
        DrawIcon(canvas.dc, {2 * cell, 0, 2 * cell + 2, 1}, OwnedIcon(GetCellIcon(list, cell)));
    EXPECT_EQ(canvas.Letters(names), ".gb.r...\n");
    EXPECT_EQ(GetCellIcon(list, 4), nullptr);
    const HICON icon = GetCellIcon(list, 1);
    DestroyImageList(list);
    DrawIcon(canvas.dc, {0, 0, 2, 1}, icon);
    EXPECT_EQ(canvas.Letters(names), "bgb.r...\n");
    DestroyIcon(icon);
}

TEST(ImageListTest, FilesHaveIcons) {
    for (const bool large : {false, true}) {
        for (const HICON icon : {GetFileIcon(u".txt", large), GetFileIcon(u"/no/such/report.xls", large)}) {
            ASSERT_NE(icon, nullptr);
            Canvas canvas(32, 32);
            DrawIcon(canvas.dc, {0, 0, 32, 32}, icon);
            EXPECT_FALSE(canvas.Drawn().isEmpty());
            DestroyIcon(icon);
        }
    }
}

} // namespace
