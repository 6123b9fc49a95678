#include "engine/flexview/editors/flex_list_editor.h"

#include "engine/flexview/items/ozr_flex_list_box.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message_words.h"

#include <algorithm>

namespace {

// Takes the item from the text, up to its comma or with its closing quote.
std::string TakeItem(std::string_view& text) {
    const bool isQuoted = text.starts_with('"');
    text.remove_prefix(isQuoted);
    std::string item;
    while (!text.empty()) {
        if (text.starts_with("\\\"") || text.starts_with("\\,") || (isQuoted && text.starts_with("\"\""))) {
            text.remove_prefix(1);
        } else if (text[0] == (isQuoted ? '"' : ',')) {
            text.remove_prefix(isQuoted);
            break;
        }
        const size_t length = plat::CharLength(text, 0);
        item += text.substr(0, length);
        text.remove_prefix(length);
    }
    return item;
}

} // namespace

std::vector<std::string> SplitListData(std::string_view text) {
    std::vector<std::string> items;
    while (!text.empty()) {
        items.push_back(TakeItem(text));
        if (!text.starts_with(',')) break;
        text.remove_prefix(1);
    }
    return items;
}

const OzrFlexListBox& FlexListEditor::Column() const {
    return static_cast<const OzrFlexListBox&>(*Target().item);
}

plat::HWND FlexListEditor::CreateOwnWindow(plat::HWND grid) {
    constexpr plat::DWORD style = plat::WS_CHILD | plat::WS_CLIPSIBLINGS | plat::WS_BORDER |
                                  plat::WS_VSCROLL | plat::LBS_DISABLENOSCROLL | plat::LBS_NOINTEGRALHEIGHT;
    const plat::RECT cell = View().GetCellRect(Target());
    return plat::CreateWindowEx(0, "LISTBOX", {}, style, cell.left, cell.bottom, cell.Width(), cell.Height(),
                                grid);
}

void FlexListEditor::Start() {
    opened_ = plat::InputTime::Now();
    listData_ = Column().ListData();
    for (const std::string& item : SplitListData(listData_))
        plat::ListBox_AddString(Window(), items_.emplace_back(plat::FromNarrow(item)));
    // Its size first: the list scrolls to the item that is selected.
    const plat::RECT place = PlaceAt(View().GetCellRect(Target()));
    plat::MoveWindow(Window(), place.left, place.top, place.Width(), place.Height(), false);
    ShowValue(ValueText());
}

bool FlexListEditor::IsAllowed(const FlexCellProp& prop) const {
    return prop.isActive && Column().ListData() == listData_;
}

void FlexListEditor::ShowValue(const plat::Text& value) {
    if (showsOwnValue_) plat::ListBox_DeleteString(Window(), 0);
    const int last = static_cast<int>(items_.rend() - std::find(items_.rbegin(), items_.rend(), value)) - 1;
    showsOwnValue_ = last < 0 && !value.empty();
    if (showsOwnValue_) plat::ListBox_InsertString(Window(), 0, value);
    plat::ListBox_SetCurSel(Window(), showsOwnValue_ ? 0 : last);
}

plat::RECT FlexListEditor::PlaceAt(const plat::RECT& cell) const {
    constexpr int narrowest = 64, mostCellHeights = 5;
    const plat::RECT visible = View().VisibleArea();
    const int count = plat::ListBox_GetCount(Window()), ownHeight = plat::ListBox_GetItemHeight(Window());
    const int itemHeight = count > 0 && ownHeight > 0 ? ownHeight : cell.Height();
    const int height =
        std::min({(count + 1) * itemHeight - 1, mostCellHeights * cell.Height(), visible.Height()});
    const int width = std::min(std::max(cell.Width() - 1, narrowest), visible.Width());
    const int left = std::min(cell.left + 1, visible.right - width);
    const int top = std::min(cell.bottom + 1, visible.bottom - height);
    return {left, top, left + width, top + height};
}

bool FlexListEditor::ShowsAll() const {
    return plat::ListBox_GetCount(Window()) * plat::ListBox_GetItemHeight(Window()) <=
           plat::GetClientRect(Window()).Height();
}

// The second press of a double click, where the list lies over its own cell.
bool FlexListEditor::IsForArrow(plat::POINT press) const {
    const plat::POINT inGrid = plat::MapPoint(Window(), View().GetWindowHandle(), press);
    return View().GetCellRect(Target()).Contains(inGrid) &&
           plat::InputTime::Now().MillisecondsAfter(opened_) <= plat::gapInTyping;
}

void FlexListEditor::StoreValue() {
    const int chosen = plat::ListBox_GetCurSel(Window()) - showsOwnValue_;
    if (chosen >= 0) EnterText(plat::ToNarrow(items_[chosen]), FlexEvent::SelectChanged);
}

bool FlexListEditor::OnKeyDown(int key) {
    if (key >= plat::VK_PRIOR && key <= plat::VK_DOWN) return false; // they choose in the list
    if (key != plat::VK_RETURN && key != plat::VK_ESCAPE) return HandOnKey(key);
    OzrFlexView& view = View();
    view.Editing().Close(key == plat::VK_RETURN ? FlexEnding::Commit : FlexEnding::Discard);
    if (key == plat::VK_RETURN && Column().MovesOn()) view.OnKeyOfEditor(plat::VK_RIGHT);
    return true;
}

plat::LRESULT FlexListEditor::WindowProc(plat::UINT message, plat::WPARAM wParam, plat::LPARAM lParam) {
    if (message == plat::WM_KEYDOWN && OnKeyDown(static_cast<int>(wParam))) return 0;
    if (message == plat::WM_LBUTTONDOWN && IsForArrow(plat::PointOf(lParam))) return 0;
    if (message == plat::WM_MOUSEWHEEL && ShowsAll()) return 0; // the grid would scroll, and close the list
    if (message == plat::WM_MOUSEMOVE) {
        const int pointedAt = plat::ListBox_ItemFromPoint(Window(), plat::PointOf(lParam));
        if (pointedAt >= 0) return plat::ListBox_SetCurSel(Window(), pointedAt), 0;
    }
    const plat::LRESULT result = CallClassProc(message, wParam, lParam);
    if (message == plat::WM_LBUTTONDOWN && IsOpen()) View().Editing().Close(FlexEnding::Commit);
    return result;
}
