#include "engine/controls/choices/ozr_option_button.h"

#include "engine/controls/choices/choice_members.h"
#include "engine/controls/control_windows.h"
#include "engine/controls/event_batch.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/window/input.h"

const OzrClassEntry optionButtonClass{
    .name = "OptionButton",
    .kind = ClassKind::Container,
    .flags = groupFlags,
    .itemClass = "+OptionItem",
    .baseClass = "ContainerObject",
    .factory = MakeObject<OzrOptionButton>,
    .properties = groupProperties,
    .events = displayEvents,
};

const OzrClassEntry optionItemClass{
    .name = "OptionItem",
    .kind = ClassKind::Control,
    .flags = markItemFlags,
    .baseClass = "FocusObject",
    .factory = MakeObject<OzrOptionItem>,
    .properties = markItemProperties,
    .events = markItemEvents,
};

namespace {

std::vector<OzrObject*> ItemsThatTakeFocus(const ItemOwner& group) {
    std::vector<OzrObject*> items = group.Items();
    std::erase_if(items, [](const OzrObject* item) { return !item->IsShown() || !item->IsCreated(); });
    return items;
}

} // namespace

plat::HWND OzrOptionItem::CreateOwnWindow(plat::HWND parent) {
    return CreateMarkWindow(parent, plat::BS_RADIOBUTTON);
}

bool OzrOptionItem::OnKeyDown(const KeyEventArgs& key) {
    const bool isArrow = key.virtualKey >= plat::VK_LEFT && key.virtualKey <= plat::VK_DOWN;
    if (!isArrow || !IsAlone(key)) return OzrMarkItem::OnKeyDown(key);
    FocusNeighbour(key.virtualKey <= plat::VK_UP ? -1 : 1);
    return true;
}

// Round and round; it selects nothing.
void OzrOptionItem::FocusNeighbour(int step) {
    const ItemOwner* group = ItemOwner::Of(*this);
    const std::vector<OzrObject*> items = group ? ItemsThatTakeFocus(*group) : std::vector<OzrObject*>();
    if (items.empty()) return;
    const ptrdiff_t count = std::ssize(items), own = std::ranges::find(items, this) - items.begin();
    auto& next = static_cast<OzrOptionItem&>(*items[(own + step + count) % count]);
    plat::SetFocus(next.GetWindowHandle());
    next.ScrollIntoView();
}

// Tab enters at the selected item, or else the first, and leaves from any.
bool OzrOptionItem::StandsForItsGroup() const {
    const OzrObject* focused = ContextOf(*this).Shell().GetWindowObject();
    const auto* group = dynamic_cast<const ItemOwner*>(Parent());
    if (!group || (focused && focused->Parent() == Parent())) return false;
    const std::vector<OzrObject*> items = ItemsThatTakeFocus(*group);
    const auto selected =
        std::ranges::find_if(items, [](OzrObject* item) { return ItemOwner::IsSelected(*item); });
    return !items.empty() && this == (selected != items.end() ? *selected : items.front());
}

bool OzrOptionButton::SelectItem(OzrObject& item, bool select, bool notify) {
    if (IsSelected(item) == select) return true;
    const std::vector<OzrObject*> changed = SelectOnly(select ? &item : nullptr);
    StoreValue(select ? IndexOf(item) : none, notify);
    EventBatch batch(Context());
    if (notify) NoticeSelected(batch, changed);
    if (select) batch.Add(item, DisplayEvent::Touch);
    return true;
}
