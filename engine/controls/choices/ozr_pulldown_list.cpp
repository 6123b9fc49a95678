#include "engine/controls/choices/ozr_pulldown_list.h"

#include "engine/controls/choices/choice_members.h"
#include "engine/controls/control_windows.h"
#include "engine/display/input/form_keys.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message_words.h"

#include <algorithm>

namespace {

constexpr auto dropDownStyles = NumberedNames({"$STD", "$FLOATING"});

constexpr auto properties = JoinRows(
    choiceProperties, focusProperties,
    std::array{
        Declared(IntegerProperty("DropDownKey", ControlId::DropDownKey, nullptr, navigationKeys)),
        Declared(IntegerProperty("DropDownStyle", ControlId::DropDownStyle, &flagRange, dropDownStyles)),
        Declared(IntegerProperty("DropdownWidth", ControlId::DropdownWidth, &sizeRange)),
        Declared(IntegerProperty("TitleHeight", ControlId::TitleHeight, &sizeRange))});

// The height of the text, for the font sizes from 1.
constexpr uint8_t textHeights[] = {
    6,   6,   7,   9,   10,  11,  13,  14,  15,  17,  18,  19,  21,  22,  23,  25,  26,  27,  29,  30,
    31,  33,  34,  35,  37,  38,  39,  40,  42,  43,  44,  46,  47,  48,  50,  51,  52,  54,  55,  56,
    58,  59,  60,  62,  63,  64,  66,  67,  68,  70,  71,  72,  73,  75,  76,  77,  79,  80,  81,  83,
    84,  85,  87,  88,  89,  91,  92,  93,  95,  96,  97,  99,  100, 101, 103, 104, 105, 106, 108, 109,
    110, 112, 113, 114, 116, 117, 118, 120, 121, 122, 124, 125, 126, 128, 129, 130, 132, 133, 134, 136};

} // namespace

const OzrClassEntry pulldownListClass{
    .name = "PulldownList",
    .kind = ClassKind::Control,
    .flags = {.attachable = true, .focusable = true, .innerDisplay = true, .inForms = true},
    .itemClass = "+PulldownItem",
    .baseClass = "FocusObject",
    .factory = MakeObject<OzrPulldownList>,
    .properties = properties,
    .events = listEvents,
};

const OzrClassEntry pulldownItemClass{
    .name = "PulldownItem",
    .flags = lineFlags,
    .baseClass = "NetObject",
    .factory = MakeObject<OzrPulldownItem>,
    .properties = lineProperties,
    .events = lineEvents,
};

bool OzrPulldownList::SelectItem(OzrObject& item, bool select, bool notify) {
    if (IsSelected(item) != select) ChooseOnly(select ? &item : nullptr, notify);
    return true;
}

plat::SIZE OzrPulldownList::GetSize() {
    constexpr int frame = 4;
    const int size = std::max(IntegerOf(DisplayId::FontSize), 1);
    return {Width(), frame + (size <= std::ssize(textHeights) ? textHeights[size - 1]
                                                              : static_cast<int>(size * 1.33))};
}

// The window

plat::HWND OzrPulldownList::CreateOwnWindow(plat::HWND parent) {
    return CreateChildWindow(parent, "COMBOBOX", 0, plat::WS_EX_CLIENTEDGE);
}

// The list's room is what the field leaves, and the field's height is known only with the font.
bool OzrPulldownList::Create() {
    if (!OzrLineList::Create()) return false;
    SetPending(Scale | geometry);
    return true;
}

void OzrPulldownList::FollowScale() {
    const plat::HWND window = GetWindowHandle();
    plat::ComboBox_ShowDropdown(window, false);
    OzrLineList::FollowScale();
    ScaleMarks(window, Scaler());
    plat::ComboBox_SetDroppedWidth(window, Scaler().ScaleByFirstFactor(IntegerOf(ControlId::DropdownWidth)));
    AdjustItemHeight();
}

void OzrPulldownList::AdjustItemHeight() {
    constexpr int flatHeight = 26;
    const plat::HWND window = GetWindowHandle();
    const int frame =
        2 * (plat::GetSystemMetrics(plat::SM_CXEDGE) + plat::GetSystemMetrics(plat::SM_CXBORDER));
    if (const int wanted = IntegerOf(ControlId::TitleHeight))
        return plat::ComboBox_SetItemHeight(window, -1, Scaler().ScaleBySecondFactor(wanted) - frame);
    if (!HasFlatEdges() || !Class().FindPropertyByIndex(ControlId::TitleHeight)) return;
    const int text = plat::ComboBox_GetItemHeight(window, 0);
    plat::ComboBox_SetItemHeight(window, -1, text < flatHeight ? flatHeight - frame : text);
}

void OzrPulldownList::InsertLine(int position, const plat::Text& text) {
    plat::ComboBox_InsertString(GetWindowHandle(), position, text);
}

void OzrPulldownList::DeleteLine(int position) {
    plat::ComboBox_DeleteString(GetWindowHandle(), position);
}

void OzrPulldownList::SetLineText(int position, const plat::Text& text) {
    plat::ComboBox_SetText(GetWindowHandle(), position, text);
}

void OzrPulldownList::ShowChosenLine(int position) {
    plat::ComboBox_SetCurSel(GetWindowHandle(), position);
}

bool OzrPulldownList::IsOpen() const {
    return plat::ComboBox_GetDroppedState(GetWindowHandle());
}

// Large enough for a finger, in the middle of the main window.
void OzrPulldownList::FloatList() {
    constexpr int listFrame = 2;
    const plat::HWND list = plat::ComboBox_GetList(GetWindowHandle());
    plat::SetWindowFont(list, GetCachedFont(IntegerOf(DisplayId::FontKind), IntegerOf(DisplayId::FontFace),
                                            IntegerOf(DisplayId::FontSize) * 14 / 10));
    const plat::RECT main = plat::GetWindowRect(plat::GetTopLevel(GetWindowHandle()));
    const int width = main.Width() - main.Width() / 10 * 2;
    const int height = std::min(main.Height() - main.Height() / 10 * 2,
                                plat::ListBox_GetCount(list) * plat::ListBox_GetItemHeight(list) + listFrame);
    plat::MoveWindow(list, main.left + main.Width() / 10, main.top + (main.Height() - height) / 2, width,
                     height, true);
    plat::ListBox_SetCurSel(list, plat::ListBox_GetCurSel(list)); // into view again
}

// Keys

bool OzrPulldownList::WantsKey(const KeyEventArgs& key) {
    const bool isArrow = key.virtualKey == plat::VK_UP || key.virtualKey == plat::VK_DOWN;
    if (key.message == plat::WM_SYSKEYDOWN) return isArrow;
    if (key.message != plat::WM_KEYDOWN || !IsAlone(key)) return false;
    const bool leadsFar = key.virtualKey >= plat::VK_PRIOR && key.virtualKey <= plat::VK_HOME;
    return isArrow || key.virtualKey == plat::VK_F4 || (leadsFar && !IsKeyUsedByForm(*this, key));
}

// An open list keeps the keys that choose in it; one that leads on takes the choice along.
bool OzrPulldownList::OnKeyDown(const KeyEventArgs& key) {
    if (IsRunEdition() && key.navigationKey && key.navigationKey == IntegerOf(ControlId::DropDownKey)) {
        plat::ComboBox_ShowDropdown(key.window, !IsOpen());
        return true;
    }
    const bool chooses = key.virtualKey == plat::VK_RETURN || key.virtualKey == plat::VK_ESCAPE ||
                         (key.virtualKey >= plat::VK_PRIOR && key.virtualKey <= plat::VK_DOWN);
    if (IsOpen() && chooses) return false;
    if (key.direction) plat::ComboBox_ShowDropdown(key.window, false);
    return OzrLineList::OnKeyDown(key);
}

plat::LRESULT OzrPulldownList::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                          plat::LPARAM lParam) {
    if (message != WM_OWN_COMMAND) return OzrLineList::WindowProc(window, message, wParam, lParam);
    OnNotice(plat::HIWORD(wParam));
    return 1;
}

void OzrPulldownList::OnNotice(int code) {
    switch (code) {
    case plat::CBN_SETFOCUS: RaiseGetFocus(); break;
    case plat::CBN_KILLFOCUS: RaiseEvent(DisplayEvent::LostFocus); break;
    case plat::CBN_DROPDOWN:
        if (IsRunEdition() && IntegerOf(ControlId::DropDownStyle)) FloatList();
        break;
    case plat::CBN_SELCHANGE: OnLineChosen(plat::ComboBox_GetCurSel(GetWindowHandle())); break;
    }
}
