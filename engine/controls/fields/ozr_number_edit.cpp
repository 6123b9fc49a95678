#include "engine/controls/fields/ozr_number_edit.h"

#include "engine/controls/entry/typed_value.h"
#include "engine/controls/fields/field_members.h"
#include "engine/controls/popups/picker_message.h"
#include "engine/controls/popups/popups.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/window/input.h"

#include <algorithm>

namespace {

constexpr int popupOff = 1; // of UseHelper

constexpr auto properties =
    JoinRows(std::array{ValueProperty(OzrDataType::Number), maxLengthProperty, autoTabProperty,
                        FlagProperty("isNull", ControlId::IsNull, falseTrue), useHelperProperty,
                        Declared(formatProperty)},
             fieldProperties);
constexpr OzrMethodEntry methods[] = {showHelperMethod, setMarginsMethod};

} // namespace

const OzrClassEntry numberEditClass{
    .name = "NumberEdit",
    .kind = ClassKind::Control,
    .flags = focusControlFlags,
    .baseClass = "EditObject",
    .factory = MakeObject<OzrNumberEdit>,
    .properties = properties,
    .methods = methods,
    .events = lineFieldEvents,
};

bool OzrNumberEdit::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id == ControlMethod::ShowHelper && IsRunEdition()) return ShowHelper();
    return OzrEditBase::CallMethod(id, arguments, result);
}

// A value is no null, and a null has the value 0.
bool OzrNumberEdit::SetProperty(int id, const OzrData& value, bool notify) {
    const bool staysNumber = id == ControlId::IsNull && !value.ToBoolean() && !ValueOf(id).ToBoolean();
    if (notify || staysNumber || (id != PropertyId::Value && id != ControlId::IsNull))
        return OzrEditBase::SetProperty(id, value, notify);
    const int other = id == PropertyId::Value ? int(ControlId::IsNull) : int(PropertyId::Value);
    if (id == PropertyId::Value || value.ToBoolean())
        OzrEditBase::SetProperty(other, OzrData::OfInteger(0), false);
    MarkValuePending();
    return OzrEditBase::SetProperty(id, value, false);
}

bool OzrNumberEdit::OnBindingDependency(OzrTrigger& binding, int property) {
    if (property == PropertyId::Value) return binding.AddDependency(*this, ControlId::IsNull);
    return property != ControlId::IsNull || binding.AddDependency(*this, PropertyId::Value);
}

plat::HWND OzrNumberEdit::CreateOwnWindow(plat::HWND parent) {
    entry_ = {Context().Locale(), {ValueOf(DisplayId::Format).GetText(), IntegerOf(DisplayId::MaxLength)}};
    return OzrEditBase::CreateOwnWindow(parent);
}

void OzrNumberEdit::ShowValue(const OzrData& value) {
    entry_.Load(value.ToDouble(), ValueOf(ControlId::IsNull).ToBoolean());
    isTyped_ = false;
    ShowEntry();
}

// The field can show fewer decimals than its value has: only what was typed becomes the value.
std::optional<OzrData> OzrNumberEdit::ReadInputValue() {
    if (!entry_.IsEdited()) return ValueOf(PropertyId::Value);
    if (!IsStillTyping()) {
        entry_.Load(entry_.Value(), entry_.IsNull());
        isTyped_ = false;
        ShowEntry();
    }
    return OzrData().AssignDouble(entry_.Value());
}

bool OzrNumberEdit::IsNewValue(const OzrData& value) {
    return OzrEditBase::IsNewValue(value) || entry_.IsNull() != ValueOf(ControlId::IsNull).ToBoolean();
}

void OzrNumberEdit::StoreInputValue(const OzrData& value) {
    SetPropertyFromView(ControlId::IsNull, OzrData::OfInteger(entry_.IsNull()));
    OzrEditBase::StoreInputValue(value);
}

bool OzrNumberEdit::IsNumberSelected() const {
    const EditState shown = ReadState();
    return shown.HasSelection() && shown != entry_.WithCaret();
}

bool OzrNumberEdit::WantsKey(const KeyEventArgs& key) {
    constexpr int execute = 0x2B, minus = 0xBD, period = 0xBE;
    if (key.message != plat::WM_KEYDOWN) return EditWantsKey(key);
    const int code = key.virtualKey;
    const bool isSignOrPoint =
        (code >= plat::VK_ADD && code <= plat::VK_DECIMAL) || code == minus || code == period;
    const bool isOfNumbers = IsDigitKey(code) || isSignOrPoint || code == execute || code == plat::VK_INSERT;
    return (isOfNumbers && IsAlone(key)) ||
           std::ranges::any_of(plat::CharactersOfKey(), [&](char16_t each) { return entry_.Accepts(each); });
}

bool OzrNumberEdit::OpensHelper() {
    return IntegerOf(ControlId::UseHelper) != popupOff;
}

bool OzrNumberEdit::HandleEditKey(const KeyEventArgs& key) {
    switch (key.virtualKey) {
    case plat::VK_BACK:
        if (!IsAlone(key) || !IsEditable() || entry_.IsEmpty()) return false;
        entry_.Backspace(IsNumberSelected());
        return ShowEntry(), true;
    case plat::VK_DELETE: return IsAlone(key) && IsEditable() && ClearSelection();
    case plat::VK_LEFT:
    case plat::VK_RIGHT:
        if (IsAlone(key)) ShowEntry();
        return !key.ctrl;
    case plat::VK_SPACE: {
        if (key.ctrl || key.alt || !OpensHelper()) return false;
        if (isTyped_ && !key.shift && !entry_.IsEmpty()) return true; // a blank in it, however late it comes
        const double start = key.shift ? entry_.Value() : 0;
        std::optional<double> chosen;
        if (WhileHelperIsOpen(
                [&] { chosen = RunCalculator(key.window, PopupScale(), start, OpenedBy::Key); }) &&
            chosen)
            TakeResult(*chosen);
        return true;
    }
    default: return false;
    }
}

bool OzrNumberEdit::ConsumeChar(char16_t character) {
    const NumberEntry::Typed typed = entry_.Type(character, IsNumberSelected());
    if (typed != NumberEntry::Typed::Refused) isTyped_ = true, ShowEntry();
    if (typed == NumberEntry::Typed::Filled) AutoTabToNext();
    return true;
}

std::optional<plat::Text> OzrNumberEdit::GetCopyText(bool cuts) {
    return cuts ? std::optional(ReadState().text) : std::nullopt;
}

bool OzrNumberEdit::ClearSelection() {
    entry_.Clear();
    return ShowEntry(), true;
}

void OzrNumberEdit::PasteText(plat::TextView text) {
    if (entry_.Paste(PastedLine(text, OzrDataType::Number), IsNumberSelected())) ShowEntry();
}

// Without the focus no leaving would ever commit it.
void OzrNumberEdit::TakeResult(double number) {
    if (!IsEditable() || !entry_.Paste(plat::FromNarrow(OzrData().AssignDouble(number).GetText()), true))
        return;
    isTyped_ = false;
    ShowEntry();
    if (!HasFocus()) Commit();
}

bool OzrNumberEdit::ShowHelper() {
    OzrContext& context = ContextOf(*this);
    auto message = std::make_unique<PickerMessage>([this] { RunHelper(); }); // it holds the object that waits
    if (!context.WaitForShell(*this, *message, [](OzrObject&, ShellMessage&, OzrData&) { return true; }))
        return false;
    context.PostShellMessage(std::move(message));
    return true;
}

// Views do not follow while the script waits, so the field takes a new value by itself.
void OzrNumberEdit::RunHelper() {
    OzrContext& context = ContextOf(*this);
    const plat::HWND window = GetWindowHandle();
    if (!window) return;
    std::optional<OzrContext::Locked> locked(std::in_place, context);
    if (const OzrData* value = TakeChanged(PropertyId::Value)) ShowValue(*value);
    const double start = entry_.Value(), scale = PopupScale();
    std::optional<double> chosen;
    const bool lives = WhileHelperIsOpen([&] {
        locked.reset();
        chosen = RunCalculator(window, scale, start, OpenedBy::Script);
        locked.emplace(context);
    });
    if (lives && chosen && *chosen != start) TakeResult(*chosen);
}
