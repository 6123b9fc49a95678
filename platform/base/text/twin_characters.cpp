#include "platform/base/text/twin_characters.h"

#include "platform/base/text/codepage.h"

namespace plat {

std::string WithTwins(std::string_view utf8, TwinSide side) {
    std::string text;
    for (size_t at = 0; at < utf8.size();) {
        const Utf8Character next = Utf8At(utf8, at);
        const char16_t twin = next.length > 1 ? TwinOf(next.code) : u'\0';
        if (twin && twins[side].find(twin) != std::u16string_view::npos)
            text += Utf8FromWide({&twin, 1});
        else
            text += utf8.substr(at, next.length);
        at += next.length;
    }
    return text;
}

} // namespace plat
