#include "engine/controls/ozr_edit_box.h"

#include "engine/classes/member_rows.h"
#include "engine/core/classes/ozr_class_manager.h"
#include "platform/base/codepage.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/window/input.h"

namespace {

constexpr OzrPropertyEntry::Range lengthRange{0, 3000}, scrollBarRange{0, 3};

constexpr std::array ownProperties = {
    OzrPropertyEntry{.name = "Value", .id = PropertyId::Value},
    Declared(IntegerProperty("MaxLength", DisplayId::MaxLength, &lengthRange)),
    Declared(IntegerProperty("ScrollBarPosition", DisplayId::ScrollBarPosition, &scrollBarRange)),
    Declared(FlagProperty("Border", DisplayId::Border, trueFalse)),
    Declared(IntegerProperty("HorizontalAlign", DisplayId::HorizontalAlign, nullptr, horizontalSides)),
    FlagProperty("Editable", DisplayId::Editable, trueFalse),
    ColorProperty("FgColor", DisplayId::FgColor),
    ColorProperty("BgColor", DisplayId::BgColor),
};
constexpr auto properties =
    JoinRows(ownProperties, declaredFontProperties, displayProperties, focusProperties);
constexpr auto events = JoinRows(touchEvents, focusEvents, displayEvents);

constexpr OzrMethodEntry methods[] = {
    {.name = "AppendCR", .id = DisplayMethod::AppendCr, .returnType = "String", .hasResult = true},
};

} // namespace

const OzrClassEntry editBoxClass{
    .name = "EditBox",
    .kind = ClassKind::Display,
    .flags = {.attachable = true, .focusable = true, .innerDisplay = true, .inForms = true},
    .baseClass = "EditObject",
    .factory = MakeObject<OzrEditBox>,
    .properties = properties,
    .methods = methods,
    .events = events,
};

namespace {

bool IsNumeric(const OzrData& value) {
    return value.Type() == OzrDataType::Integer || value.Type() == OzrDataType::Number;
}

// Every line end becomes CR LF, or a lone CR something else.
std::string WithLineEnds(std::string_view text, std::string_view forLoneCr) {
    std::string result;
    for (size_t at = 0; at < text.size();) {
        const size_t length = plat::CharLength(text, at);
        const std::string_view character = text.substr(at, length);
        at += length;
        if (character == "\n") {
            result += "\r\n";
        } else if (character == "\r") {
            const bool isWhole = at < text.size() && text[at] == '\n';
            result += isWhole ? "\r\n" : forLoneCr;
            at += isWhole;
        } else {
            result += character;
        }
    }
    return result;
}

} // namespace

bool OzrEditBox::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id != DisplayMethod::AppendCr) return OzrEditBase::CallMethod(id, arguments, result);
    result.SetString(WithLineEnds(ValueOf(PropertyId::Value).GetText(), "\r\n"));
    return SetProperty(PropertyId::Value, result, false);
}

plat::DWORD OzrEditBox::TextStyle() {
    enum Bars { Both = 0, None = 1, Vertical = 2, Horizontal = 3 };
    plat::DWORD side = 0;
    switch (IntegerOf(DisplayId::HorizontalAlign)) {
    case Align::Standard: side = IsNumeric(ValueOf(PropertyId::Value)) ? plat::ES_RIGHT : 0; break;
    case Align::Center: side = plat::ES_CENTER; break;
    case Align::Far: side = plat::ES_RIGHT; break;
    default: break;
    }
    const int bars = IntegerOf(DisplayId::ScrollBarPosition);
    plat::DWORD style = side;
    if (bars == Both || bars == Vertical) style |= plat::WS_VSCROLL;
    if ((bars == Both || bars == Horizontal) && side == 0) style |= plat::WS_HSCROLL;
    return style;
}

plat::HWND OzrEditBox::CreateOwnWindow(plat::HWND parent) {
    const plat::RECT place = PlaceInParent();
    const plat::HWND window = plat::CreateWindowEx(
        ValueOf(DisplayId::Border).ToBoolean() ? plat::DWORD(plat::WS_EX_CLIENTEDGE) : 0, "EDIT", u"",
        plat::WS_CHILD | plat::WS_CLIPSIBLINGS | plat::ES_MULTILINE | TextStyle(), place.left, place.top,
        place.Width(), place.Height(), parent);
    const int longest = IntegerOf(DisplayId::MaxLength);
    if (longest > 0 && IsRunEdition()) plat::Edit_LimitText(window, longest);
    return window;
}

// A tab is a part of the text.
bool OzrEditBox::CommitsOnKey(int key) const {
    return key != plat::VK_TAB && OzrEditBase::CommitsOnKey(key);
}

// Ctrl+A selects everything.
bool OzrEditBox::HandleEditKey(int key) {
    if (key != 'A' || !plat::IsKeyDown(plat::VK_CONTROL) || plat::IsKeyDown(plat::VK_SHIFT) ||
        plat::IsKeyDown(plat::VK_MENU))
        return false;
    plat::Edit_SetSel(GetWindowHandle(), 0, -1);
    return true;
}

bool OzrEditBox::ConsumeChar(int character) const {
    return character == plat::VK_BACK && plat::IsKeyDown(plat::VK_SHIFT);
}

void OzrEditBox::SetEditText(std::string_view text) {
    constexpr uint16_t lastOldWord = 0x3FFF;
    const bool isAsGiven = Context().Classes().ApiWord() <= lastOldWord;
    plat::SetWindowText(GetWindowHandle(),
                        plat::FromNarrow(isAsGiven ? std::string(text) : WithLineEnds(text, " ")));
}

bool OzrEditBox::Update() {
    const plat::HWND window = GetWindowHandle();
    if (const OzrData* value = TakeChanged(PropertyId::Value)) SetEditText(value->GetText());
    if (TakeChanged(DisplayId::BgColor)) plat::InvalidateRect(window, nullptr, true);
    if (TakeChanged(DisplayId::FgColor)) plat::InvalidateRect(window, nullptr, false);
    if (const OzrData* editable = TakeChanged(DisplayId::Editable); editable && IsRunEdition())
        plat::Edit_SetReadOnly(window, !editable->ToBoolean());
    FollowPlace();
    return OzrEditBase::Update();
}
