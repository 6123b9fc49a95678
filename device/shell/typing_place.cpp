#include "device/shell/typing_place.h"

#include "engine/display/input/form_keys.h"
#include "engine/display/object/display_host.h"
#include "engine/display/object/ozr_display_object_base.h"
#include "platform/ui/window/input.h"

#include <algorithm>

using plat::Input, plat::Stroke;

namespace {

enum class Use { Text, Move, Enter, Tab, Command };

Use UseOf(const Input& key) {
    if (key.kind == Input::InputMethod) return Use::Text;
    if (key.held.control != key.held.alt) return Use::Command;
    if (key.virtualKey >= plat::VK_PRIOR && key.virtualKey <= plat::VK_DOWN) return Use::Move;
    switch (key.virtualKey) {
    case plat::VK_RETURN: return Use::Enter;
    case plat::VK_TAB: return Use::Tab;
    case plat::VK_BACK:
    case plat::VK_DELETE: return Use::Text;
    default: return !key.characters.empty() && key.characters[0] >= u' ' ? Use::Text : Use::Command;
    }
}

// Whether the control deals with an arrow, an Enter or the like by itself, so that no form hears of it.
bool KeepsKey(OzrDisplayObjectBase& control, const Input& input) {
    const KeyEventArgs key(control.GetWindowHandle(), plat::WM_KEYDOWN,
                           static_cast<plat::WPARAM>(input.virtualKey), input.keyData, &control);
    if (key.direction) return false;
    if (control.WantsKey(key)) return true;
    const bool isInText = key.virtualKey == plat::VK_LEFT || key.virtualKey == plat::VK_RIGHT;
    const bool isIdle = UseOf(input) == Use::Move && !IsKeyUsedByForm(control, key);
    return control.TakesText() && (isInText || isIdle);
}

bool TakesTaps(plat::HWND window) {
    return plat::IsWindowVisible(window) && plat::IsWindowEnabled(window);
}

} // namespace

OzrDisplayObjectBase* TypingPlace::Field() {
    return OzrDisplayObjectBase::Around(plat::GetFocus());
}

// As Shift and its like do, and what has no name here, such as AltGr.
bool TypingPlace::LeadsToLetter(const Input& key) {
    constexpr int keys[] = {0,
                            plat::VK_SHIFT,
                            plat::VK_CONTROL,
                            plat::VK_MENU,
                            plat::VK_CAPITAL,
                            plat::VK_KANA,
                            plat::VK_CONVERT,
                            plat::VK_NONCONVERT,
                            plat::VK_NUMLOCK};
    return key.kind == Input::KeyDown && key.characters.empty() && std::ranges::count(keys, key.virtualKey);
}

LateKeys::Tap TypingPlace::TapOf(const Input& press, LateKeys::Handler handler) {
    const plat::POINT screen{press.screen.x(), press.screen.y()};
    LateKeys::Tap tap{press.number,
                      handler,
                      {press.stamp, press.heard.heard},
                      press.touched,
                      plat::MapPoint({}, press.touched, screen)};
    if (OzrDisplayObjectBase* object = OzrDisplayObjectBase::OfWindow(press.touched))
        tap.spot = object->SpotAt(tap.place);
    return tap;
}

// What is hidden or disabled now may have answered, or have been about to.
bool TypingPlace::IsAnswered(const LateKeys::Tap& tap, plat::HWND touchedNow) {
    OzrDisplayObjectBase* object = OzrDisplayObjectBase::Around(tap.window);
    const bool isInside = touchedNow && OzrDisplayObjectBase::Around(touchedNow) == object;
    return !object || !TakesTaps(tap.window) ||
           object->AnswersTap(isInside ? touchedNow : tap.window, tap.place);
}

bool TypingPlace::OnlyLeadsTyping(const LateKeys::Tap& tap) {
    OzrDisplayObjectBase* object = OzrDisplayObjectBase::OfWindow(tap.window);
    return object && TakesTaps(tap.window) && object->SpotAt(tap.place) == tap.spot &&
           !object->HearsTaps(tap.spot.item);
}

void TypingPlace::Enter(plat::HWND field) {
    if (std::exchange(field_, field) != field) rowMove_ = 0, hasText_ = false;
}

void TypingPlace::OnFirstKey() {
    const OzrDisplayObjectBase* field = Field();
    Enter(field ? field->GetWindowHandle() : plat::HWND());
}

// SetFocus counts from when it shows.
void TypingPlace::OnViewsFollowing() {
    const unsigned calls = host_.focusCalls;
    if (std::exchange(seenCalls_, calls) != calls) ledAt_ = host_.inputs;
}

void TypingPlace::OnTaken() {
    ledAt_ = host_.inputs;
}

// The rest of a text goes where its beginning went.
void TypingPlace::OnDelivering(const Input& input) {
    if (input.IsPress()) {
        const LateKeys::Tap tap = TapOf(input);
        hasText_ = hasText_ && !IsAnswered(tap);
        if (!tap.spot.item) return;
        Enter(tap.window);
        rowMove_ = OzrDisplayObjectBase::OfWindow(tap.window)->LastRowMove();
        return;
    }
    if (LeadsToLetter(input)) return;
    OnFirstKey();
    const Use use = UseOf(input);
    if (use == Use::Move) return;
    hasText_ = use == Use::Text;
    if (OzrDisplayObjectBase* field = Field()) rowMove_ = field->LastRowMove();
}

// Where Enter is no text, it ends one that was typed there, and so does a function key. Tab leads on from
// anywhere.
TypingPlace::Way TypingPlace::WayOf(const Input& input, const LateKeys::Key& late) const {
    OzrDisplayObjectBase* holder = Field();
    const Use use = UseOf(input);
    if (use == Use::Tab && !late.isCode) return Way::There;
    if (!holder) return Way::Nowhere;
    const bool isSame = holder->GetWindowHandle() == field_, isLed = !isSame && ledAt_ >= late.number;
    if (use == Use::Move) return !isLed && KeepsKey(*holder, input) ? Way::There : Way::Nowhere;
    const bool endsText = (use == Use::Enter || use == Use::Command) && isSame && hasText_;
    const bool isEnd = endsText || (use == Use::Enter && KeepsKey(*holder, input));
    if (use != Use::Text && !isEnd && input.stroke != Stroke::Letter) return Way::Nowhere;
    return isLed && holder->TakesText() ? Way::Along : WayOfText(*holder, late);
}

// What was typed for a row of a grid is not for the one that a script has put in its place.
TypingPlace::Way TypingPlace::WayOfText(OzrDisplayObjectBase& field, const LateKeys::Key& late) const {
    const uint64_t rowMove = field.LastRowMove();
    const bool hasFollowed = field.GetWindowHandle() == field_ && rowMove <= rowMove_;
    return field.TakesText() && (rowMove < late.number || hasFollowed) ? Way::There : Way::Nowhere;
}
