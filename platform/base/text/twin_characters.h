// Characters that makers of Japanese tables have placed at two points of Unicode: files have the one, input
// methods give the other, and people see no difference.
#pragma once

#include <string>
#include <string_view>

namespace plat {

enum TwinSide { TwinOfFiles, TypedTwin };

inline constexpr std::u16string_view twins[] = {u"～∥－￠￡￢―", u"〜‖−¢£¬—"};

// 0: there is none.
constexpr char16_t TwinOf(char32_t code) {
    if (code == 0 || code > 0xFFFF) return u'\0';
    for (const int side : {0, 1}) {
        const size_t at = twins[side].find(static_cast<char16_t>(code));
        if (at != std::u16string_view::npos) return twins[1 - side][at];
    }
    return u'\0';
}

// A text in UTF-8 with all its twins on one side.
std::string WithTwins(std::string_view utf8, TwinSide side);

} // namespace plat
