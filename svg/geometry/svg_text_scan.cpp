#include "svg/geometry/svg_text_scan.h"

namespace svg {

std::string_view Trimmed(std::string_view text, unsigned char highest) {
    while (!text.empty() && static_cast<unsigned char>(text.front()) <= highest) text.remove_prefix(1);
    while (!text.empty() && static_cast<unsigned char>(text.back()) <= highest) text.remove_suffix(1);
    return text;
}

std::vector<std::string_view> Split(std::string_view text, std::string_view separators) {
    std::vector<std::string_view> pieces;
    for (size_t start = text.find_first_not_of(separators); start != text.npos;) {
        const size_t end = text.find_first_of(separators, start);
        pieces.push_back(text.substr(start, end - start));
        start = text.find_first_not_of(separators, end);
    }
    return pieces;
}

double ParseFraction(std::string_view text, double ifNone) {
    size_t used = 0;
    const double number = plat::ParseDouble(text, &used);
    if (used == 0) return ifNone;
    return text.find('%') == text.npos ? number : number / 100;
}

} // namespace svg
