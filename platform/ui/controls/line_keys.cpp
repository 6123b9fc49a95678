#include "platform/ui/controls/line_keys.h"

#include "platform/ui/window/input.h"

#include <QChar>
#include <algorithm>

namespace plat {

int LineAfterKey(const Lines& lines, int key) {
    const auto place = [&] {
        switch (key) {
        case VK_HOME: return 0;
        case VK_END: return lines.count - 1;
        case VK_PRIOR: return lines.current - lines.page;
        case VK_NEXT: return lines.current + lines.page;
        case VK_LEFT:
        case VK_UP: return lines.current - 1;
        default: return lines.current + 1;
        }
    };
    return std::clamp(place(), 0, lines.count - 1);
}

int LineAfterCharacter(const Lines& lines, char16_t character, const std::function<TextView(int)>& textOf) {
    const QChar wanted = QChar(character).toCaseFolded();
    for (int i = 1; i <= lines.count; ++i) {
        const int place = (lines.current + i) % lines.count;
        const TextView text = textOf(place);
        if (!text.empty() && QChar(text[0]).toCaseFolded() == wanted) return place;
    }
    return -1;
}

} // namespace plat
