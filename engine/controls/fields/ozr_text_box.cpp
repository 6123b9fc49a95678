#include "engine/controls/fields/ozr_text_box.h"

#include "engine/controls/fields/field_members.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/window/input.h"

namespace {

constexpr auto properties = JoinRows(
    std::array{ValueProperty(), maxLengthProperty, autoTabProperty, inputModeProperty,
               Declared(formatProperty), Declared(FlagProperty("Password", ControlId::Password, falseTrue))},
    fieldProperties);
constexpr auto methods = JoinRows(std::array{setMarginsMethod}, selectionMethods);

} // namespace

const OzrClassEntry textBoxClass{
    .name = "TextBox",
    .kind = ClassKind::Control,
    .flags = focusControlFlags,
    .baseClass = "EditObject",
    .factory = MakeObject<OzrTextBox>,
    .properties = properties,
    .methods = methods,
    .events = lineFieldEvents,
};

// The next record can have the number that was entered for the last one.
bool OzrTextBox::SetProperty(int id, const OzrData& value, bool notify) {
    if (id == PropertyId::Value && !notify) BeginNextEntry();
    return OzrEditBase::SetProperty(id, value, notify);
}

plat::DWORD OzrTextBox::EditStyle() {
    return OzrEditBase::EditStyle() | (ValueOf(ControlId::Password).ToBoolean() ? plat::ES_PASSWORD : 0);
}

// Others read a dump.
bool OzrTextBox::ReadForDump(int id, OzrData& /*value*/) const {
    return id != PropertyId::Value || !ValueAt(Class().SlotOf(ControlId::Password))->ToBoolean();
}

void OzrTextBox::ShowValue(const OzrData& value) {
    const std::string format = HasFocus() ? "" : ValueOf(DisplayId::Format).GetText();
    const plat::Text text =
        plat::FromNarrow(format.empty() ? value.GetText() : value.Format(&Context().Locale(), format));
    if (HasFocus() && text == plat::GetWindowText(GetWindowHandle())) return;
    plat::SetWindowText(GetWindowHandle(), text);
    if (HasFocus()) SelectZero();
}

// The value of an entry that is not complete says less than its text, such as 12 for "12.".
void OzrTextBox::BeginEditText() {
    const plat::Text* typed = InterruptedText();
    plat::SetWindowText(GetWindowHandle(),
                        typed ? *typed : plat::FromNarrow(ValueOf(PropertyId::Value).GetText()));
}
