#include "platform/base/text/kana_marks.h"

#include <algorithm>

namespace plat {

namespace {

constexpr char16_t voiced = 0x3099, semiVoiced = 0x309A;
constexpr std::u16string_view withBoth = u"はひふへほハヒフヘホ";
constexpr std::u16string_view withVoiced =
    u"かきくけこさしすせそたちつてとゝカキクケコサシスセソタチツテトヽ";

// The joined ones follow their kana in Unicode. Code page 932 has no others.
char16_t Joined(char16_t kana, char16_t mark) {
    if (kana == u'ウ' && mark == voiced) return u'ヴ';
    const bool takesBoth = withBoth.find(kana) != withBoth.npos;
    if (mark == semiVoiced) return takesBoth ? static_cast<char16_t>(kana + 2) : u'\0';
    return takesBoth || withVoiced.find(kana) != withVoiced.npos ? static_cast<char16_t>(kana + 1) : u'\0';
}

// 0: the text begins with another character.
size_t SelectorLength(std::u16string_view text) {
    if (text[0] >= 0xFE00 && text[0] <= 0xFE0F) return 1;
    return text[0] == 0xDB40 && text.size() > 1 && text[1] >= 0xDD00 && text[1] <= 0xDDEF ? 2 : 0;
}

} // namespace

std::u16string JoinKanaMarks(std::u16string_view text) {
    std::u16string joined;
    joined.reserve(text.size());
    while (!text.empty()) {
        const size_t selector = SelectorLength(text);
        const char16_t unit = text[0];
        text.remove_prefix(std::max<size_t>(selector, 1));
        if (selector) continue;
        const bool isMark = unit == voiced || unit == semiVoiced;
        if (const char16_t whole = isMark && !joined.empty() ? Joined(joined.back(), unit) : u'\0')
            joined.back() = whole;
        else
            joined += !isMark ? unit : unit == voiced ? u'゛' : u'゜';
    }
    return joined;
}

} // namespace plat
