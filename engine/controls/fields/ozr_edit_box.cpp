#include "engine/controls/fields/ozr_edit_box.h"

#include "engine/controls/entry/input_text.h"
#include "engine/controls/fields/field_members.h"
#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/classes/targets_with.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/window/input.h"

namespace {

enum Bars { BothBars = 0, NoBars = 1, VerticalBar = 2, HorizontalBar = 3 };

constexpr OzrPropertyEntry::Range scrollBarRange{BothBars, HorizontalBar};

constexpr auto properties = JoinRows(
    std::array{ValueProperty(), maxLengthProperty, inputModeProperty,
               Declared(IntegerProperty("ScrollBarPosition", DisplayId::ScrollBarPosition, &scrollBarRange))},
    fieldProperties);
constexpr auto methods = JoinRows(
    std::array{Acts("AppendCR", DisplayMethod::AppendCr, "String"), setMarginsMethod}, selectionMethods);

} // namespace

const OzrClassEntry editBoxClass{
    .name = "EditBox",
    .kind = ClassKind::Control,
    .flags = focusControlFlags,
    .baseClass = "EditObject",
    .factory = MakeObject<OzrEditBox>,
    .properties = properties,
    .methods = methods,
    .events = fieldEvents,
};

bool OzrEditBox::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id != DisplayMethod::AppendCr) return OzrEditBase::CallMethod(id, arguments, result);
    result.SetString(WithLineEnds(ValueOf(PropertyId::Value).GetText(), "\r\n"));
    return SetProperty(PropertyId::Value, result, false);
}

// Lines that do not begin at the left edge wrap.
plat::DWORD OzrEditBox::EditStyle() {
    const plat::DWORD side = OzrEditBase::EditStyle() & ~plat::ES_AUTOHSCROLL;
    const int bars = IntegerOf(DisplayId::ScrollBarPosition);
    plat::DWORD style = side | plat::ES_MULTILINE;
    if (bars == BothBars || bars == VerticalBar) style |= plat::WS_VSCROLL;
    if ((bars == BothBars || bars == HorizontalBar) && side == 0) style |= plat::WS_HSCROLL;
    return style;
}

bool OzrEditBox::KeepsLineEnds() const {
    return TargetsWith::rawLineEnds.Holds(Context().Classes().ApiWord());
}

void OzrEditBox::ShowValue(const OzrData& value) {
    const std::string text = value.GetText();
    plat::SetWindowText(GetWindowHandle(),
                        plat::FromNarrow(KeepsLineEnds() ? text : WithLineEnds(text, " ")));
    shown_ = plat::GetWindowText(GetWindowHandle());
    if (HasFocus()) SelectZero();
}

// What nobody has edited commits nothing: the window's line ends are not those of the value.
bool OzrEditBox::IsNewValue(const OzrData& value) {
    return plat::GetWindowText(GetWindowHandle()) != shown_ && OzrEditBase::IsNewValue(value);
}

void OzrEditBox::StoreInputValue(const OzrData& value) {
    shown_ = plat::GetWindowText(GetWindowHandle());
    OzrEditBase::StoreInputValue(value);
}

void OzrEditBox::PasteText(plat::TextView text) {
    InsertText(WithLineEnds(text, KeepsLineEnds() ? u"\r\n" : u" "), 0);
}

bool OzrEditBox::WantsKey(const KeyEventArgs& key) {
    if (key.message != plat::WM_KEYDOWN) return EditWantsKey(key);
    switch (key.virtualKey) {
    case plat::VK_BACK:
    case plat::VK_DELETE: return IsAlone(key);
    case plat::VK_SPACE:
    case plat::VK_END:
    case plat::VK_HOME:
    case plat::VK_LEFT:
    case plat::VK_RIGHT:
    case 'H': // with Ctrl these three are Backspace, Tab and Enter
    case 'I':
    case 'M': return true;
    case plat::VK_TAB:
    case plat::VK_RETURN:
    case plat::VK_UP:
    case plat::VK_DOWN: return !key.ctrl;
    case plat::VK_PRIOR:
    case plat::VK_NEXT: return IntegerOf(DisplayId::ScrollBarPosition) != NoBars;
    default: return EditWantsKey(key);
    }
}

// Tab and Enter are a part of the text.
bool OzrEditBox::ClaimNavigationKey(const KeyEventArgs& key, bool& commits) {
    if (key.virtualKey == plat::VK_TAB) commits = false;
    return key.virtualKey == plat::VK_TAB || key.virtualKey == plat::VK_RETURN;
}

bool OzrEditBox::ConsumeChar(char16_t character) {
    if (character == plat::VK_BACK) return plat::IsKeyDown(plat::VK_SHIFT);
    return character != u'\t' && character != u'\r' && OzrEditBase::ConsumeChar(character);
}
