#include "svg/resources/svg_font.h"

#include "platform/base/text/codepage.h"
#include "svg/geometry/svg_point.h"
#include "svg/resources/width_tables.h"

namespace {

constexpr int tableEm = 32;

bool IsAscii(unsigned char c) {
    return c >= 0x20 && c <= 0x7E;
}

bool IsHalfWidthKana(unsigned char c) {
    return c >= 0xA1 && c <= 0xDF;
}

// -1: as wide as the font is high.
int ProportionalWidthIndex(int code) {
    if (code < 0x100) return code - (IsAscii(code) ? 0x20 : 0x42);
    if (code > 0x8396) return -1;
    return code - ((code - 0x8140) >> 8) * 68 - ((code & 0xFF) > 0x7F) - 0x80A2;
}

// A context that only measures.
plat::OwnedDc WithFont(plat::HFONT font) {
    plat::OwnedDc dc(plat::CreateCompatibleDC(nullptr));
    plat::SelectObject(dc, font);
    return dc;
}

plat::OwnedDc WithFont(const plat::LOGFONT& font) {
    return WithFont(plat::OwnedFont(plat::CreateFontIndirect(font)));
}

} // namespace

SvgFont::SvgFont(SvgFontDescription description) : description_(std::move(description)) {
    static const std::pair<std::string, Face> knownFaces[] = {
        {plat::ToNarrow(u"ＭＳ ゴシック"), Face::Fixed},
        {plat::ToNarrow(u"ＭＳ 明朝"), Face::Fixed},
        {plat::ToNarrow(u"ＭＳ Ｐゴシック"), Face::ProportionalGothic},
        {plat::ToNarrow(u"ＭＳ Ｐ明朝"), Face::ProportionalMincho},
        {"MS Gothic", Face::Fixed},
        {"MS Mincho", Face::Fixed},
        {"MS PGothic", Face::ProportionalGothic},
        {"MS PMincho", Face::ProportionalMincho},
        {"Times New Roman", Face::Times},
        {"Courier New", Face::Courier},
    };
    if (description_.face == "Gothic") description_.face = knownFaces[0].first;
    if (description_.face == "Mincho") description_.face = knownFaces[1].first;
    for (const auto& [name, face] : knownFaces)
        if (name == description_.face) face_ = face;
}

double SvgFont::InPixels(double tenthsOfPoint) const {
    return description_.resolution / pointsPerInch * tenthsOfPoint * 0.1;
}

SvgTextExtent SvgFont::MeasureText(std::string_view text) const {
    SvgTextExtent extent;
    if (text.empty()) return extent;
    if (face_ == Face::Times || face_ == Face::Courier) {
        extent = MeasureLatin(text);
    } else if (face_ == Face::Other || !MeasureJapanese(text, extent)) {
        extent = MeasureWithGdi(text);
    }
    const double spacing = (CountCharacters(text) - 1) * InPixels(description_.letterSpacing) +
                           std::ranges::count(text, ' ') * InPixels(description_.wordSpacing);
    return {extent.width * description_.scaleX + spacing, extent.height * description_.scaleY};
}

int SvgFont::CountCharacters(std::string_view text) const {
    int count = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (plat::IsLeadByte(text[i])) {
            count += ++i < text.size();
        } else {
            count += IsAscii(text[i]) || !description_.skipsControlChars;
        }
    }
    return count;
}

bool SvgFont::MeasureJapanese(std::string_view text, SvgTextExtent& extent) const {
    const auto& widths = face_ == Face::ProportionalGothic ? WidthTables::gothic : WidthTables::mincho;
    int parts = 0, characters = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        int code = static_cast<unsigned char>(text[i]);
        if (plat::IsLeadByte(code)) {
            if (++i == text.size() || !plat::IsTrailByte(text[i])) return false;
            code = code << 8 | static_cast<unsigned char>(text[i]);
        } else if (!IsAscii(code) && !IsHalfWidthKana(code)) {
            if (!description_.skipsControlChars) parts += tableEm / 2;
            continue;
        }
        ++characters;
        const int index = ProportionalWidthIndex(code);
        if (face_ == Face::Fixed) {
            parts += code < 0x100 ? tableEm / 2 : tableEm;
        } else {
            parts += index < 0 ? tableEm : widths[index];
        }
    }
    extent = {parts * PixelSize() / tableEm, PixelSize()};
    if (IsBold()) extent.width += characters * description_.resolution / 96.0;
    return true;
}

SvgTextExtent SvgFont::MeasureLatin(std::string_view text) const {
    constexpr int courierWidth = 19;
    const auto& times = WidthTables::times[IsBold() + 2 * description_.italic];
    int parts = 0;
    for (size_t i = 0; i < text.size(); i += plat::CharLength(text, i)) {
        const char c = text[i];
        if (plat::CharLength(text, i) == 2) {
            parts += tableEm;
        } else if (IsAscii(c)) {
            parts += face_ == Face::Times ? times[c - ' '] : courierWidth;
        } else if (IsHalfWidthKana(c) || !description_.skipsControlChars) {
            parts += tableEm / 2;
        }
    }
    return {parts * PixelSize() / tableEm, 1.125 * PixelSize()};
}

SvgTextExtent SvgFont::MeasureWithGdi(std::string_view text) const {
    plat::Text wide = plat::FromNarrow(text);
    if (description_.skipsControlChars) std::erase(wide, u'\t');
    const plat::SIZE size = plat::GetTextExtent(WithFont(PlainFont(tableEm)), wide);
    return {size.cx * PixelSize() / tableEm, size.cy * PixelSize() / tableEm};
}

// The fractions spread over the whole numbers, so that their sum follows the true width.
std::vector<int> SvgFont::GetCharacterAdvances(std::string_view text) const {
    std::vector<int> advances(text.size());
    double sum = 0;
    int total = 0;
    for (size_t i = 0; i < text.size();) {
        const size_t length = plat::CharLength(text, i);
        const double width = MeasureText(text.substr(i, length)).width;
        i += length;
        sum += width + InPixels(description_.letterSpacing);
        advances[i - 1] = i == text.size() ? svg::Round(width) : svg::Truncate(sum) - total;
        total += advances[i - 1];
    }
    return advances;
}

plat::LOGFONT SvgFont::PlainFont(int pixelSize) const {
    return {.height = -std::max(pixelSize, 1),
            .weight = description_.weight,
            .italic = description_.italic,
            .underline = description_.underline,
            .strikeOut = description_.strikeOut,
            .face = plat::FromNarrow(description_.face)};
}

plat::HFONT SvgFont::GetDrawingFont() const {
    if (drawingFont_) return drawingFont_;
    const double size = PixelSize() * description_.scaleY,
                 stretch = description_.scaleX / description_.scaleY;
    plat::LOGFONT font = PlainFont(svg::Round(size));
    if (!svg::IsZero(stretch - 1)) {
        // At the size itself the mean width is a few pixels, and its fraction matters.
        constexpr int large = 1000;
        const int width = plat::GetTextMetrics(WithFont(PlainFont(large))).aveCharWidth;
        font.width = svg::Round(width * size * stretch / large);
    }
    font.escapement = description_.escapement;
    return drawingFont_ = plat::OwnedFont(plat::CreateFontIndirect(font));
}

plat::TEXTMETRIC SvgFont::GetTextMetrics() const {
    return plat::GetTextMetrics(WithFont(GetDrawingFont()));
}

void SvgFont::DrawText(plat::HDC dc, plat::POINT place, std::string_view text) const {
    const std::vector<int> ofBytes = GetCharacterAdvances(text);
    std::vector<int> ofUnits;
    for (size_t i = 0; i < text.size();) {
        i += plat::CharLength(text, i);
        ofUnits.push_back(ofBytes[i - 1]);
    }
    const plat::SelectScope font(dc, GetDrawingFont());
    plat::SetTextAlign(dc, description_.textAlign);
    plat::ExtTextOut(dc, place.x, place.y, 0, nullptr, plat::FromNarrow(text), ofUnits);
}
