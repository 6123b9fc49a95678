#include "device/shell/late_keys.h"

#include "platform/ui/controls/controls.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/window.h"

#include <algorithm>

using plat::Input, plat::Stroke;

namespace {

enum class Kind { Text, Caret, Page, Enter, Tab, Command };

// Those that change no text by themselves, but lead to it. So does what has no name here, such as AltGr.
constexpr int caretKeys[] = {plat::VK_SHIFT, plat::VK_CONTROL, plat::VK_MENU, plat::VK_LEFT, plat::VK_RIGHT,
                             plat::VK_UP,    plat::VK_DOWN,    plat::VK_HOME, plat::VK_END};

bool IsCommand(const Input& key) {
    const auto isWithin = [&](int first, int last) {
        return key.virtualKey >= first && key.virtualKey <= last;
    };
    return key.held.control != key.held.alt || isWithin(plat::VK_F1, plat::VK_F24) ||
           isWithin(plat::VK_DOWN + 1, plat::VK_INSERT) || key.virtualKey == plat::VK_ESCAPE ||
           key.virtualKey == plat::VK_APPS;
}

Kind KindOf(const Input& key) {
    if (key.kind == Input::InputMethod) return Kind::Text;
    if (std::ranges::count(caretKeys, key.virtualKey)) return Kind::Caret;
    if (IsCommand(key)) return Kind::Command;
    switch (key.virtualKey) {
    case plat::VK_PRIOR:
    case plat::VK_NEXT: return Kind::Page;
    case plat::VK_RETURN: return Kind::Enter;
    case plat::VK_TAB: return Kind::Tab;
    case plat::VK_BACK:
    case plat::VK_DELETE: return Kind::Text;
    default: return key.characters.empty() ? Kind::Caret : Kind::Text;
    }
}

} // namespace

// The rest of a code goes on as it has begun. Where a text has lines, an Enter may be one of them.
bool LateKeys::Admits(const Input& key, Handler handler, const Moves& moves) {
    const Kind kind = KindOf(key);
    const bool isNew = key.stroke != Stroke::Letter, endsNoText = isNew && kind == Kind::Enter && !hasText_;
    if (isNew) {
        const bool hasLines = plat::GetStyle(plat::GetFocus()) & plat::ES_MULTILINE;
        isLate_ = handler != 0;
        if (isLate_ && (kind == Kind::Command || (endsNoText && !hasLines) || HasRefused(handler)))
            return false;
    }
    if (kind != Kind::Caret && kind != Kind::Page) hasText_ = kind == Kind::Text;
    if (!isLate_) return true;
    if (waiting_.empty() || waiting_.back().code != key.code) // Shift has no code of its own
        waiting_.push_back({key.code, moves, endsNoText || kind == Kind::Page});
    else
        waiting_.back().isCode |= !key.characters.empty();
    return true;
}

const LateKeys::Key* LateKeys::Find(uint64_t code) {
    while (!waiting_.empty() && waiting_.front().code < code) waiting_.pop_front();
    return waiting_.empty() || waiting_.front().code != code ? nullptr : &waiting_.front();
}

void LateKeys::OnDropped() {
    waiting_.clear();
    hasText_ = false;
}
