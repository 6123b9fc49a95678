#include "engine/controls/choices/ozr_list_box.h"

#include "engine/controls/choices/choice_members.h"
#include "engine/display/print/image_draw_print.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/window/input.h"

namespace {

constexpr OzrConstantEntry selectionModes[] = {Named("$STD", 0), Named("$MULTI", 4)};
constexpr OzrPropertyEntry::Range selectionModeRange{0, 4};

constexpr auto properties =
    JoinRows(choiceProperties, boxProperties, focusProperties,
             std::array{Declared(IntegerProperty("SelectionMode", ControlId::SelectionMode,
                                                 &selectionModeRange, selectionModes)),
                        Declared(IntegerProperty("ItemHeight", ControlId::ItemHeight,
                                                 &sizeRange))}); // rows follow the font
constexpr auto itemEvents = JoinRows(doubleClickedEvent, lineEvents);

} // namespace

const OzrClassEntry listBoxClass{
    .name = "ListBox",
    .kind = ClassKind::Control,
    .flags = focusControlFlags,
    .itemClass = "+ListItem",
    .baseClass = "FocusObject",
    .factory = MakeObject<OzrListBox>,
    .properties = properties,
    .events = listEvents,
};

const OzrClassEntry listItemClass{
    .name = "ListItem",
    .flags = lineFlags,
    .baseClass = "NetObject",
    .factory = MakeObject<OzrListItem>,
    .properties = lineProperties,
    .events = itemEvents,
};

// The selection

bool OzrListBox::AllowsSeveral() {
    return IntegerOf(ControlId::SelectionMode) != 0;
}

bool OzrListBox::CollectValues(const ValueSink& sink) {
    return AllowsSeveral() ? CollectMarks(sink) : OzrLineList::CollectValues(sink);
}

// While another one stays selected, Value keeps its number.
bool OzrListBox::SelectItem(OzrObject& item, bool select, bool notify) {
    if (IsSelected(item) == select) return true;
    std::vector<OzrObject*> changed{&item};
    if (select && !AllowsSeveral())
        changed = MoveSelection(&item);
    else
        StoreSelected(item, select);
    const bool storesValue = select || !AllowsSeveral() || !HasSelected();
    if (storesValue) StoreValue(select ? IndexOf(item) : none, false);
    Announce(changed, storesValue, notify);
    return true;
}

void OzrListBox::OnSelChange() {
    AllowsSeveral() ? TakeMarks() : OnLineChosen(plat::ListBox_GetCurSel(GetWindowHandle()));
}

// Value becomes the last of the items that the user has added.
void OzrListBox::TakeMarks() {
    const std::vector<int> marked = plat::ListBox_GetSelItems(GetWindowHandle());
    std::vector<OzrObject*> changed;
    const OzrObject* newest = nullptr;
    int line = 0;
    for (OzrObject* item : ItemsWithDeleted()) {
        if (!item->IsCreated()) continue;
        const bool isMarked = std::ranges::binary_search(marked, line++);
        if (item->IsDeleted() || !StoreSelected(*item, isMarked)) continue;
        changed.push_back(item);
        if (isMarked) newest = item;
    }
    const bool storesValue = newest || !HasSelected();
    if (storesValue) StoreValue(newest ? IndexOf(*newest) : none, false);
    Announce(changed, storesValue, true);
}

// Among several, Value can name another item than the one that was clicked.
void OzrListBox::OnDoubleClick() {
    const plat::HWND window = GetWindowHandle();
    if (OzrObject* item = ItemOfLine(plat::ListBox_GetCurSel(window)))
        RaisePointerEvent(DisplayEvent::DoubleClicked, plat::MapPoint({}, window, plat::GetCursorPos()),
                          item);
}

// The window

plat::HWND OzrListBox::CreateOwnWindow(plat::HWND parent) {
    plat::DWORD style = plat::LBS_NOTIFY | plat::LBS_NOINTEGRALHEIGHT;
    const int scroll = IntegerOf(DisplayId::Scroll);
    if (scroll != ScrollMode::None) style |= plat::WS_VSCROLL;
    if (scroll != ScrollMode::Auto) style |= plat::LBS_DISABLENOSCROLL;
    if (AllowsSeveral()) style |= plat::LBS_EXTENDEDSEL;
    return CreateChildWindow(parent, "LISTBOX", style, EdgeStyle());
}

void OzrListBox::InsertLine(int position, const plat::Text& text) {
    plat::ListBox_InsertString(GetWindowHandle(), position, text);
}

void OzrListBox::DeleteLine(int position) {
    plat::ListBox_DeleteString(GetWindowHandle(), position);
}

void OzrListBox::SetLineText(int position, const plat::Text& text) {
    plat::ListBox_SetText(GetWindowHandle(), position, text);
}

void OzrListBox::MarkLine(int position, bool isSelected) {
    if (AllowsSeveral()) plat::ListBox_SetSel(GetWindowHandle(), isSelected, position);
}

void OzrListBox::ShowChosenLine(int position) {
    if (!AllowsSeveral()) plat::ListBox_SetCurSel(GetWindowHandle(), position);
}

// Ctrl+Space is the only way for keys to select lines that lie apart.
bool OzrListBox::WantsKey(const KeyEventArgs& key) {
    const bool moves = key.virtualKey >= plat::VK_PRIOR && key.virtualKey <= plat::VK_DOWN;
    const bool toggles = key.virtualKey == plat::VK_SPACE && key.ctrl && AllowsSeveral();
    return key.message == plat::WM_KEYDOWN && (moves || toggles);
}

TapSpot OzrListBox::SpotAt(plat::POINT client) {
    TapSpot spot;
    const plat::HWND window = GetWindowHandle();
    plat::ListBox_GetText(window, plat::ListBox_ItemFromPoint(window, client), spot.line);
    return spot;
}

plat::LRESULT OzrListBox::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                     plat::LPARAM lParam) {
    if (message != WM_OWN_COMMAND) return OzrLineList::WindowProc(window, message, wParam, lParam);
    switch (plat::HIWORD(wParam)) {
    case plat::LBN_SELCHANGE:
    case plat::LBN_SELCANCEL: OnSelChange(); break;
    case plat::LBN_DBLCLK: OnDoubleClick(); break;
    case plat::LBN_SETFOCUS: RaiseGetFocus(); break;
    case plat::LBN_KILLFOCUS: RaiseEvent(DisplayEvent::LostFocus); break;
    }
    return 1;
}

// Pages

// On a page the printed font counts.
int OzrListBox::MeasureRow() {
    const int size = IntegerOf(DisplayId::FontSize);
    if (size <= 0 || !Context().Objects().FindEnclosingPageForm(*this)) return size * 132 / 100;
    const PrintedFont font = PrintedFont::Of(*this);
    const plat::TEXTMETRIC metrics =
        SvgFont(DescribeSvgFont(font.face, font.size, font.flags, ContextOf(*this).Shell().GetDpi()))
            .GetTextMetrics();
    return metrics.height + metrics.externalLeading;
}

OzrListBox::RowMetrics OzrListBox::ComputeRowMetrics() {
    constexpr int unevenHeight = 56;
    if (rows_) return *rows_;
    const int row = MeasureRow(), count = row > 0 ? std::max(Height() / row, 1) : 1;
    rows_ = {count, Height() / count};
    if (const int total = count * rows_->height; total != Height())
        Context().DebugOutput(0, Context().Messages().Format("PKG", unevenHeight, {Name(), Height(), total}) +
                                     "\n");
    return *rows_;
}

// The last one that fits says so too: whoever fills the list stops behind it.
bool OzrListBox::IsChildOutside(const OzrObject& child) const {
    const OzrNode* array = FirstItemArray();
    if (!array || child.ArrayOwner() != array) return false;
    return std::cmp_greater_equal(child.PositionInArray() + 1,
                                  const_cast<OzrListBox*>(this)->ComputeRowMetrics().count);
}
