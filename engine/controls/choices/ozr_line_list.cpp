#include "engine/controls/choices/ozr_line_list.h"

#include "engine/controls/control_members.h"
#include "engine/controls/event_batch.h"
#include "engine/vm/events/ozr_trigger.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <ranges>

OzrLineList& OzrLineItem::List() const {
    return static_cast<OzrLineList&>(*Parent());
}

plat::Text OzrLineItem::TakeTitle() {
    TakeChanged(DisplayId::Title);
    return plat::FromNarrow(GetPropertyEntry(DisplayId::Title)->value.GetText());
}

bool OzrLineItem::InsertIntoList(int position) {
    List().InsertLine(position, TakeTitle());
    return Create();
}

bool OzrLineItem::Update() {
    if (line_ == ItemOwner::none) return OzrObject::Update();
    if (TakeChanged(DisplayId::Title)) List().SetLineText(line_, TakeTitle());
    if (TakeChanged(ControlId::Selected)) List().MarkLine(line_, ItemOwner::IsSelected(*this));
    return OzrObject::Update();
}

void OzrLineList::FollowAdded(OzrObject& item) {
    hasOtherItems_ = true;
    OzrItemControl::FollowAdded(item);
}

void OzrLineList::FollowRemoved(OzrObject& item) {
    hasOtherItems_ = true;
    OzrItemControl::FollowRemoved(item);
}

OzrObject* OzrLineList::ItemOfLine(int position) const {
    if (!hasOtherItems_) return ItemAt(position);
    for (OzrObject* item : ItemsWithDeleted())
        if (item->IsCreated() && position-- == 0) return item->IsDeleted() ? nullptr : item;
    return nullptr;
}

void OzrLineList::ChooseOnly(OzrObject* item, bool notify) {
    const std::vector<OzrObject*> changed = MoveSelection(item);
    if (changed.empty()) return;
    StoreValue(item ? IndexOf(*item) : none, false);
    EventBatch batch(Context());
    if (notify) batch.Notice(*this, PropertyId::Value);
    if (notify) NoticeSelected(batch, changed);
    if (item) batch.Add(*item, DisplayEvent::Touch);
}

// When that line's item is gone, the window goes back to the chosen one.
void OzrLineList::OnLineChosen(int position) {
    if (OzrObject* item = ItemOfLine(position)) ChooseOnly(item, true);
    GetPropertyEntry(PropertyId::Value)->isPending = true;
}

// A letter leads to a line, which is to be seen.
plat::LRESULT OzrLineList::WindowProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                      plat::LPARAM lParam) {
    if (message == plat::WM_CHAR && wParam > ' ') ReturnIntoView();
    return OzrItemControl::WindowProc(window, message, wParam, lParam);
}

// From the end, so that few lines have to move up.
void OzrLineList::RemoveDeletedLines(std::span<OzrObject* const> items) {
    auto position = static_cast<int>(std::ranges::count_if(items, &OzrObject::IsCreated));
    for (OzrObject* item : items | std::views::reverse) {
        position -= item->IsCreated();
        if (!item->IsCreated() || !item->IsDeleted()) continue;
        DeleteLine(position);
        item->Destroy();
    }
}

bool OzrLineList::FollowItems() {
    const std::vector<OzrObject*> items = ItemsWithDeleted();
    RemoveDeletedLines(items);
    int position = 0;
    for (OzrObject* each : items) {
        if (each->IsDeleted()) continue;
        auto& item = static_cast<OzrLineItem&>(*each);
        if (!item.IsCreated() && !item.InsertIntoList(position)) return false;
        item.SetLine(position++);
    }
    return true;
}

// The items follow after it, each by itself.
bool OzrLineList::Update() {
    if (std::exchange(hasOtherItems_, false) && !FollowItems()) return false;
    for (const int color : {DisplayId::FgColor, DisplayId::BgColor})
        if (TakeChanged(color)) Repaint();
    const bool isDone = OzrItemControl::Update();
    if (TakeChanged(PropertyId::Value)) ShowChosenLine(ChosenIndex());
    return isDone;
}
