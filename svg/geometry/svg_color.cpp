#include "svg/geometry/svg_color.h"

#include "svg/geometry/svg_point.h"
#include "svg/geometry/svg_text_scan.h"

#include <QColor>
#include <charconv>

namespace {

constexpr std::string_view hexDigits = "0123456789abcdefABCDEF";

SvgColor FromDigits(std::string digits) {
    if (digits.size() == 3) digits = {digits[0], digits[0], digits[1], digits[1], digits[2], digits[2]};
    SvgColor color;
    std::from_chars(digits.data(), digits.data() + std::min<size_t>(digits.size(), 6), color.rgb, 16);
    return color;
}

std::string_view From(std::string_view text, size_t place) {
    return text.substr(std::min(place, text.size()));
}

// What stands in "rgb(...)" or "rgba(...)", without the opacity.
std::string_view ChannelsOf(std::string_view text) {
    const size_t open = text.find('(');
    text.remove_prefix(open == text.npos ? 3 : open + 1);
    size_t comma = text.find(',');
    for (int more = 2; more > 0 && comma != text.npos; --more) comma = text.find(',', comma + 1);
    return text.substr(0, comma);
}

SvgColor FromPercentages(std::string_view text) {
    uint32_t rgb = 0;
    for (int channel = 0; channel < 3; ++channel) {
        const size_t sign = text.find('%');
        if (sign == text.npos) return {};
        rgb = rgb << 8 | (svg::Truncate(plat::ParseDouble(text) * 2.5500000000000003) & 0xFF);
        text = From(text, text.find_first_of(hexDigits, sign));
    }
    return {rgb};
}

SvgColor FromIntegers(std::string_view text) {
    uint32_t rgb = 0;
    for (int channel = 0; channel < 3; ++channel) {
        text = From(text, text.find_first_of(hexDigits));
        rgb = rgb << 8 | (plat::ParseInt(text) & 0xFF);
        text = From(text, text.find_first_not_of(hexDigits));
    }
    return {rgb};
}

// Qt knows the standard's keywords, and besides them "transparent" and names with blanks.
SvgColor FromKeyword(std::string_view text) {
    if (text.front() == '#' || text.find_first_of(" \t") != text.npos) return {};
    const QColor color = QColor::fromString(QLatin1StringView(text.data(), std::ssize(text)));
    return color.isValid() && color.alpha() != 0 ? SvgColor{color.rgb() & SvgColor::white} : SvgColor{};
}

} // namespace

SvgColor SvgColor::Parse(std::string_view text) {
    const std::string_view digits = text.substr(text.starts_with('#'));
    if (digits.find_first_not_of(hexDigits) == digits.npos) return FromDigits(std::string(digits));
    if (text.size() < 3 || qstrnicmp(text.data(), "rgb", 3) != 0) return FromKeyword(text);
    const std::string_view channels = ChannelsOf(text);
    const bool hasShares = text.starts_with("rgb") && channels.find('%') != channels.npos;
    return hasShares ? FromPercentages(channels) : FromIntegers(channels);
}
