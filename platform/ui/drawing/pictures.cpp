#include "platform/ui/drawing/pictures.h"

#include <QBuffer>
#include <QImageReader>
#include <algorithm>
#include <cstring>
#include <memory>
#include <png.h>
#include <tiffio.h>
#include <vector>

namespace plat {

namespace {

using Bytes = std::span<const std::byte>;

// A small file can claim to be a huge picture.
constexpr uint64_t mostReadPixels = 32u << 20;
constexpr uint32_t longestReadSide = 0x7FFF;

QImage MakePicture(uint32_t width, uint32_t height) {
    const bool fits = width && height && width <= longestReadSide && height <= longestReadSide &&
                      uint64_t(width) * height <= mostReadPixels;
    return fits ? QImage(static_cast<int>(width), static_cast<int>(height), QImage::Format_ARGB32) : QImage();
}

// Everything that must outlive a jump out of the PNG library.
struct PngReading {
    Bytes rest;
    QImage picture;
    std::vector<png_byte> pixels;
    std::vector<png_bytep> rows;
    png_structp reader = nullptr;
    png_infop info = nullptr;

    PngReading(Bytes bytes) : rest(bytes) {
        const auto ignore = [](png_structp, png_const_charp) {};
        const auto leave = [](png_structp from, png_const_charp) { png_longjmp(from, 1); };
        reader = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, leave, ignore);
        if (reader) info = png_create_info_struct(reader);
    }
    ~PngReading() { png_destroy_read_struct(&reader, &info, nullptr); }
    PngReading(const PngReading&) = delete;
    PngReading& operator=(const PngReading&) = delete;
};

void ReadPngBytes(png_structp reader, png_bytep to, size_t count) {
    Bytes& rest = static_cast<PngReading*>(png_get_io_ptr(reader))->rest;
    if (count > rest.size()) png_error(reader, "the file is too short");
    std::memcpy(to, rest.data(), count);
    rest = rest.subspan(count);
}

void AskForColors(PngReading& reading) {
    const png_byte color = png_get_color_type(reading.reader, reading.info);
    const png_byte depth = png_get_bit_depth(reading.reader, reading.info);
    if (depth == 16) png_set_strip_16(reading.reader);
    if (color == PNG_COLOR_TYPE_PALETTE) png_set_palette_to_rgb(reading.reader);
    if (color == PNG_COLOR_TYPE_GRAY && depth < 8) png_set_expand_gray_1_2_4_to_8(reading.reader);
    if (png_get_valid(reading.reader, reading.info, PNG_INFO_tRNS)) png_set_tRNS_to_alpha(reading.reader);
    if (!(color & PNG_COLOR_MASK_COLOR)) png_set_gray_to_rgb(reading.reader);
    png_set_interlace_handling(reading.reader);
    png_read_update_info(reading.reader, reading.info);
}

// Only plain values here: an error jumps back over this function.
bool ReadPng(PngReading& reading) {
    if (!reading.reader || !reading.info || setjmp(png_jmpbuf(reading.reader))) return false;
    png_set_read_fn(reading.reader, &reading, ReadPngBytes);
    png_set_user_limits(reading.reader, longestReadSide, longestReadSide);
    png_read_info(reading.reader, reading.info);
    reading.picture = MakePicture(png_get_image_width(reading.reader, reading.info),
                                  png_get_image_height(reading.reader, reading.info));
    if (reading.picture.isNull()) return false;
    AskForColors(reading);
    const size_t rowBytes = png_get_rowbytes(reading.reader, reading.info);
    reading.pixels.resize(rowBytes * static_cast<size_t>(reading.picture.height()));
    reading.rows.resize(static_cast<size_t>(reading.picture.height()));
    for (size_t y = 0; y < reading.rows.size(); ++y) reading.rows[y] = reading.pixels.data() + y * rowBytes;
    png_read_image(reading.reader, reading.rows.data());
    png_read_end(reading.reader, nullptr);
    return true;
}

QImage LoadPng(Bytes bytes) {
    PngReading reading(bytes);
    if (!ReadPng(reading)) return {};
    const int channels = png_get_channels(reading.reader, reading.info);
    for (int y = 0; y < reading.picture.height(); ++y) {
        const png_byte* from = reading.rows[static_cast<size_t>(y)];
        QRgb* to = reinterpret_cast<QRgb*>(reading.picture.scanLine(y));
        for (int x = 0; x < reading.picture.width(); ++x, from += channels) {
            to[x] = qRgba(from[0], from[1], from[2], channels == 4 ? from[3] : 0xFF);
        }
    }
    return reading.picture;
}

struct TiffStream {
    Bytes bytes;
    uint64_t position = 0;
};

tmsize_t ReadTiffBytes(thandle_t handle, void* to, tmsize_t count) {
    auto& stream = *static_cast<TiffStream*>(handle);
    const uint64_t left = stream.bytes.size() - std::min<uint64_t>(stream.position, stream.bytes.size());
    const auto taken =
        static_cast<size_t>(std::min(left, static_cast<uint64_t>(std::max<tmsize_t>(count, 0))));
    if (taken) std::memcpy(to, stream.bytes.data() + stream.position, taken);
    stream.position += taken;
    return static_cast<tmsize_t>(taken);
}

tmsize_t WriteNothing(thandle_t, void*, tmsize_t) {
    return 0;
}

toff_t SeekTiff(thandle_t handle, toff_t offset, int origin) {
    auto& stream = *static_cast<TiffStream*>(handle);
    const uint64_t start = origin == SEEK_CUR   ? stream.position
                           : origin == SEEK_END ? stream.bytes.size()
                                                : 0;
    return stream.position = start + offset;
}

int CloseNothing(thandle_t) {
    return 0;
}
toff_t SizeOfTiff(thandle_t handle) {
    return static_cast<TiffStream*>(handle)->bytes.size();
}

int SayNothing(TIFF*, void*, const char*, const char*, va_list) {
    return 1;
}

struct TiffCloser {
    void operator()(TIFF* tiff) const { TIFFClose(tiff); }
    void operator()(TIFFOpenOptions* options) const { TIFFOpenOptionsFree(options); }
};
using TiffFile = std::unique_ptr<TIFF, TiffCloser>;

TiffFile OpenTiff(TiffStream& stream) {
    const std::unique_ptr<TIFFOpenOptions, TiffCloser> options(TIFFOpenOptionsAlloc());
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), SayNothing, nullptr);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), SayNothing, nullptr);
    return TiffFile(TIFFClientOpenExt("memory", "rm", &stream, ReadTiffBytes, WriteNothing, SeekTiff,
                                      CloseNothing, SizeOfTiff, nullptr, nullptr, options.get()));
}

QImage ReadTiff(TIFF* tiff) {
    uint32_t width = 0, height = 0;
    TIFFGetField(tiff, TIFFTAG_IMAGEWIDTH, &width);
    TIFFGetField(tiff, TIFFTAG_IMAGELENGTH, &height);
    QImage picture = MakePicture(width, height);
    if (picture.isNull()) return {};
    std::vector<uint32_t> raster(size_t(width) * height);
    if (!TIFFReadRGBAImageOriented(tiff, width, height, raster.data(), ORIENTATION_TOPLEFT, 1)) return {};
    for (size_t y = 0; y < height; ++y) {
        QRgb* to = reinterpret_cast<QRgb*>(picture.scanLine(static_cast<int>(y)));
        const uint32_t* from = raster.data() + y * width;
        for (size_t x = 0; x < width; ++x)
            to[x] = qRgba(TIFFGetR(from[x]), TIFFGetG(from[x]), TIFFGetB(from[x]), TIFFGetA(from[x]));
    }
    picture.reinterpretAsFormat(QImage::Format_ARGB32_Premultiplied); // as the library gives them
    return picture;
}

// Qt fills up what is missing of these formats, and says nothing.
bool IsCutShort(std::string_view file) {
    const auto byte = [file](size_t at) { return size_t(static_cast<uint8_t>(file[at])); };
    if (file.starts_with("GIF8")) return file[file.find_last_not_of('\0')] != ';';
    if (file.starts_with("BM") && file.size() >= 6)
        return file.size() + 2 < (byte(2) | byte(3) << 8 | byte(4) << 16 | byte(5) << 24);
    if (!file.starts_with("\xFF\xD8")) return false;
    size_t at = 2; // past the segments, which may hold a whole small picture, to the pixels
    while (at + 4 <= file.size() && byte(at) == 0xFF && byte(at + 1) != 0xDA)
        at += byte(at + 1) == 0xFF ? 1 : 2 + (byte(at + 2) << 8 | byte(at + 3));
    return file.find("\xFF\xD9", at) == std::string_view::npos;
}

QImage LoadOther(Bytes bytes) {
    if (IsCutShort({reinterpret_cast<const char*>(bytes.data()), bytes.size()})) return {};
    QByteArray view = QByteArray::fromRawData(reinterpret_cast<const char*>(bytes.data()),
                                              static_cast<qsizetype>(bytes.size()));
    QBuffer buffer(&view);
    QImageReader reader(&buffer);
    reader.setDecideFormatFromContent(true);
    // Where Qt can draw these, it would load whatever files of this machine they name.
    if (reader.format().startsWith("svg")) return {};
    const QSize size = reader.size();
    if (size.isValid() &&
        MakePicture(static_cast<uint32_t>(size.width()), static_cast<uint32_t>(size.height())).isNull()) {
        return {};
    }
    return reader.read();
}

QImage InPlainFormat(QImage picture) {
    const bool isClear = picture.hasAlphaChannel();
    return std::move(picture).convertToFormat(isClear ? QImage::Format_ARGB32_Premultiplied
                                                      : QImage::Format_RGB32);
}

} // namespace

QImage LoadPicture(std::span<const std::byte> bytes, PictureFormat* format) {
    PictureFormat found = PictureFormat::Unknown;
    QImage picture;
    TiffStream stream{bytes};
    if (bytes.size() >= 8 && !png_sig_cmp(reinterpret_cast<png_const_bytep>(bytes.data()), 0, 8)) {
        found = PictureFormat::Png;
        picture = LoadPng(bytes);
    } else if (const TiffFile tiff = bytes.empty() ? nullptr : OpenTiff(stream)) {
        found = PictureFormat::Tiff;
        picture = ReadTiff(tiff.get());
    } else if (!bytes.empty()) {
        found = PictureFormat::Other;
        picture = LoadOther(bytes);
    }
    if (format) *format = picture.isNull() ? PictureFormat::Unknown : found;
    return InPlainFormat(std::move(picture));
}

} // namespace plat
