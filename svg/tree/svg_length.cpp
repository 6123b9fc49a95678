#include "svg/tree/svg_length.h"

#include "svg/geometry/svg_text_scan.h"
#include "svg/resources/svg_font.h"

#include <numbers>

using enum SvgDirection;
using svg::IsZero;
using Unit = SvgLength::Unit;

namespace {

constexpr std::pair<std::string_view, Unit> unitNames[] = {
    {"", Unit::Pixel},        {"px", Unit::Pixel}, {"%", Unit::Percent}, {"cm", Unit::Centimetre},
    {"mm", Unit::Millimetre}, {"in", Unit::Inch},  {"pt", Unit::Point},  {"pc", Unit::Pica}};

double Along(SvgPoint pair, SvgDirection direction) {
    return direction == Horizontal ? pair.x : direction == Vertical ? pair.y : (pair.x + pair.y) / 2;
}

SvgMatrix TranslateItem(const SvgUnits& units, std::string_view arguments) {
    arguments = svg::Trimmed(arguments);
    const size_t blank = std::min(arguments.find(' '), arguments.size());
    return SvgMatrix::Translation({units.ToPixels(arguments.substr(0, blank), Horizontal),
                                   units.ToPixels(arguments.substr(blank), Vertical)});
}

SvgMatrix ScaleItem(const SvgUnits&, std::string_view arguments) {
    const auto [x, y] = svg::ScanNumbers<2>(arguments);
    return IsZero(x) ? SvgMatrix() : SvgMatrix::Scale(x, IsZero(y) ? x : y);
}

SvgMatrix RotateItem(const SvgUnits& units, std::string_view arguments) {
    const auto [degrees, x, y] = svg::ScanNumbers<3>(arguments);
    if (std::abs(degrees) < 2 || std::abs(degrees) >= 359) return {};
    SvgMatrix turn = units.Stretched(SvgMatrix::Rotation(degrees * std::numbers::pi / 180, {}));
    const SvgPoint centre = units.ToDevicePoint({x, y});
    turn.translation = centre - turn.TransformPoint(centre);
    return turn;
}

SvgMatrix MatrixItem(const SvgUnits& units, std::string_view arguments) {
    const auto [a, b, c, d, e, f] = svg::ScanNumbers<6>(arguments);
    const double stretch = std::sqrt(std::abs(a * d - b * c));
    return units.Stretched({a, c, b, d, units.ToDevicePoint({e, f}), {stretch, stretch}});
}

constexpr std::pair<std::string_view, SvgMatrix (*)(const SvgUnits&, std::string_view)> items[] = {
    {"translate", TranslateItem}, {"scale", ScaleItem}, {"rotate", RotateItem}, {"matrix", MatrixItem}};

} // namespace

SvgLength SvgLength::Parse(std::string_view text) {
    text = svg::Trimmed(text);
    const size_t end = std::min(text.find_first_not_of("0123456789.-+"), text.size());
    const auto known =
        std::ranges::find(unitNames, text.substr(end), [](const auto& row) { return row.first; });
    return {plat::ParseDouble(text.substr(0, end)),
            known == std::end(unitNames) ? Unit::Unknown : known->second};
}

double SvgUnits::ToPixels(SvgLength length, SvgDirection direction) const {
    const double tileScale = direction == Vertical ? patternScale.y : patternScale.x;
    if (length.unit == Unit::Percent) {
        const double diagonal = whole.Length() / std::numbers::sqrt2;
        return length.value / 100 * tileScale * (direction == Other ? diagonal : Along(whole, direction));
    }
    const double inches = Along(resolution, direction) * length.value;
    const double scale = Along(viewScale, direction) * tileScale;
    switch (length.unit) {
    case Unit::Pixel: return inches * scale / 96;
    case Unit::Point: return inches * scale / SvgFont::pointsPerInch;
    case Unit::Pica: return inches * scale / 6;
    case Unit::Centimetre: return inches / 2.54;
    case Unit::Millimetre: return inches / 25.4;
    case Unit::Inch: return inches;
    default: return length.value;
    }
}

double SvgUnits::ToPixels(std::string_view text, SvgDirection direction) const {
    return text.empty() ? 0 : ToPixels(SvgLength::Parse(text), direction);
}

double SvgUnits::ToPoints(std::string_view text, SvgDirection direction) const {
    const SvgLength length = SvgLength::Parse(text);
    if (length.unit == Unit::Point) return length.value;
    return ToPixels(length, direction) * SvgFont::pointsPerInch / Along(resolution, direction);
}

SvgPoint SvgUnits::ToDevicePoint(SvgPoint p) const {
    return {ToPixels(SvgLength{p.x}, Horizontal), ToPixels(SvgLength{p.y}, Vertical)};
}

double SvgUnits::WidthToHeight() const {
    const SvgPoint unit = ToDevicePoint({1, 1});
    return IsZero(unit.x) || IsZero(unit.y) || IsZero(unit.x / unit.y - 1) ? 1 : unit.x / unit.y;
}

SvgMatrix SvgUnits::Stretched(SvgMatrix matrix) const {
    matrix.m12 *= WidthToHeight();
    matrix.m21 /= WidthToHeight();
    return matrix;
}

SvgMatrix SvgUnits::Unstretched(SvgMatrix matrix) const {
    matrix.m12 /= WidthToHeight();
    matrix.m21 *= WidthToHeight();
    return matrix;
}

SvgPoint SvgUnits::ScaleOfViewBox(std::string_view viewBox, SvgPoint size) const {
    std::vector<std::string_view> words = svg::Split(svg::Trimmed(viewBox), " ");
    words.resize(4);
    const auto ratio = [](double shown, double given) {
        return IsZero(given) || IsZero(shown / given - 1) ? 1 : shown / given;
    };
    return {ratio(size.x, ToPixels(words[2], Horizontal)), ratio(size.y, ToPixels(words[3], Vertical))};
}

SvgMatrix SvgUnits::ParseTransform(std::string_view text) const {
    constexpr std::string_view letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
    SvgMatrix matrix;
    for (size_t name = text.find_first_of(letters), open; (open = text.find('(', name)) != text.npos;) {
        const auto item = std::ranges::find(items, text.substr(name, open - name),
                                            [](const auto& row) { return row.first; });
        size_t end = open;
        if (item != std::end(items)) {
            if ((end = text.find(')', open)) == text.npos) break;
            std::string arguments(text.substr(open + 1, end - open - 1));
            std::ranges::replace(arguments, ',', ' ');
            matrix = matrix * item->second(*this, arguments);
        }
        name = text.find_first_of(letters, end);
    }
    return matrix;
}
