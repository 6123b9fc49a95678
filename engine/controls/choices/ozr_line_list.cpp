#include "engine/controls/choices/ozr_line_list.h"

#include "engine/controls/control_members.h"
#include "engine/vm/events/ozr_trigger.h"
#include "platform/base/text/codepage.h"

#include <ranges>

bool OzrLineItem::SetProperty(int id, const OzrData& value, bool notify) {
    ItemOwner* list = id == ControlId::Selected ? ItemOwner::Of(*this) : nullptr;
    return list ? list->SelectItem(*this, value.ToBoolean(), notify)
                : OzrObject::SetProperty(id, value, notify);
}

bool OzrLineItem::OnBindingDependency(OzrTrigger& binding, int property) {
    return property != ControlId::Selected || !Parent() ||
           binding.AddDependency(*ParentObject(), PropertyId::Value);
}

plat::Text OzrLineItem::TakeTitle() {
    TakeChanged(DisplayId::Title);
    return plat::FromNarrow(GetPropertyEntry(DisplayId::Title)->value.GetText());
}

bool OzrLineItem::InsertIntoList(int position) {
    static_cast<OzrLineList*>(Parent())->InsertLine(position, TakeTitle());
    return Create();
}

std::vector<OzrObject*> OzrLineList::ShownItems() const {
    std::vector<OzrObject*> items = ItemsWithDeleted();
    std::erase_if(items, [](const OzrObject* item) { return !item->IsCreated(); });
    return items;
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

bool OzrLineList::Update() {
    const std::vector<OzrObject*> items = ItemsWithDeleted();
    RemoveDeletedLines(items);
    bool hasNewChoice = TakeChanged(PropertyId::Value) != nullptr;
    int position = -1;
    for (OzrObject* each : items) {
        if (each->IsDeleted()) continue;
        position++;
        auto& item = static_cast<OzrLineItem&>(*each);
        if (!item.IsChanged()) continue;
        if (!item.IsCreated() && !item.InsertIntoList(position)) return false;
        if (item.TakeChanged(DisplayId::Title)) SetLineText(position, item.TakeTitle());
        if (!item.TakeChanged(ControlId::Selected)) continue;
        MarkLine(position, IsSelected(item));
        hasNewChoice |= IsSelected(item); // another item may have come to the same index
    }
    for (const int color : {DisplayId::FgColor, DisplayId::BgColor})
        if (TakeChanged(color)) Repaint();
    const bool isDone = OzrItemControl::Update();
    if (hasNewChoice) ShowChosenLine(ChosenIndex());
    return isDone;
}
