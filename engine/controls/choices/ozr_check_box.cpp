#include "engine/controls/choices/ozr_check_box.h"

#include "engine/controls/choices/choice_members.h"
#include "platform/ui/controls/controls.h"

const OzrClassEntry checkBoxClass{
    .name = "CheckBox",
    .kind = ClassKind::Container,
    .flags = groupFlags,
    .itemClass = "+CheckItem",
    .baseClass = "ContainerObject",
    .factory = MakeObject<OzrCheckBox>,
    .properties = groupProperties,
    .events = displayEvents,
};

const OzrClassEntry checkItemClass{
    .name = "CheckItem",
    .kind = ClassKind::Control,
    .flags = markItemFlags,
    .baseClass = "FocusObject",
    .factory = MakeObject<OzrCheckItem>,
    .properties = markItemProperties,
    .events = markItemEvents,
};

plat::HWND OzrCheckItem::CreateOwnWindow(plat::HWND parent) {
    return CreateMarkWindow(parent, plat::BS_CHECKBOX);
}

bool OzrCheckItem::Update() {
    clickPending_ = false;
    return OzrMarkItem::Update();
}

void OzrCheckItem::OnClicked(ItemOwner& group) {
    if (std::exchange(clickPending_, true)) return;
    MarkChanged();
    const bool checks = !plat::Button_GetCheck(GetWindowHandle());
    plat::Button_SetCheck(GetWindowHandle(), checks);
    group.SelectItem(*this, checks, true);
}

bool OzrCheckBox::CollectValues(const ValueSink& sink) {
    return CollectMarks(sink);
}

// While another one stays checked, Value keeps its number.
bool OzrCheckBox::SelectItem(OzrObject& item, bool select, bool notify) {
    if (!StoreSelected(item, select)) return true;
    const bool storesValue = select || !HasSelected();
    if (storesValue) StoreValue(select ? IndexOf(item) : none, false);
    Announce(std::array{&item}, storesValue, notify);
    return true;
}

// Also when that item is checked already.
bool OzrCheckBox::SelectIndex(int index, bool notify) {
    return OzrMarkGroup::SelectIndex(index, notify) && (StoreValue(index, notify), true);
}

void OzrCheckBox::FollowRemoved(OzrObject& /*item*/) {
    if (ChosenIndex() != none && !HasSelected()) StoreValue(none, false);
}
