#include "engine/display/object/ozr_display_object.h"

#include "engine/vm/context/ozr_context.h"

OzrDisplayObject::OzrDisplayObject(IOzrContext& context, const OzrClassDescriptor& objectClass,
                                   std::string_view name)
    : OzrObject(context, objectClass, name) {
    const auto declared = [this](int id) {
        const OzrData* value = ValueAt(Class().SlotOf(id));
        return value ? value->ToInteger() : 0;
    };
    width_ = declared(PropertyId::Width);
    height_ = declared(PropertyId::Height);
}

OzrDisplayObject::OzrDisplayObject(const OzrDisplayObject& source)
    : OzrObject(source),
      isFocusRequested_(source.isFocusRequested_),
      x_(source.x_),
      y_(source.y_),
      width_(source.width_),
      height_(source.height_),
      tabIndex_(source.tabIndex_),
      nextTabKey_(source.nextTabKey_),
      prevTabKey_(source.prevTabKey_),
      altKey_(source.altKey_),
      pending_(PlaceX),
      isInteractive_(source.isInteractive_),
      isVisible_(source.isVisible_),
      isActive_(source.isActive_),
      skipsTabFocus_(source.skipsTabFocus_) {}

std::optional<int> OzrDisplayObject::FieldOf(int id) const {
    switch (id) {
    case PropertyId::X: return x_;
    case PropertyId::Y: return y_;
    case PropertyId::Width: return width_;
    case PropertyId::Height: return height_;
    case DisplayId::Visible: return isVisible_;
    case DisplayId::Active: return isActive_;
    case PropertyId::TabIndex: return tabIndex_;
    case DisplayId::NextTabKey: return nextTabKey_;
    case DisplayId::PrevTabKey: return prevTabKey_;
    case DisplayId::AltKey: return altKey_;
    case DisplayId::SkipTabFocus: return skipsTabFocus_;
    default: return {};
    }
}

bool OzrDisplayObject::ReadProperty(int id, OzrData& value) {
    if (const std::optional<int> field = FieldOf(id)) value.SetInteger(*field);
    return true;
}

// The field comes first: bindings that hear of the change read it.
bool OzrDisplayObject::SetProperty(int id, const OzrData& value, bool notify) {
    if (!FieldOf(id)) return OzrObject::SetProperty(id, value, notify);
    OzrPropertySlot* slot = GetPropertyEntry(id);
    if (!slot) return false;
    OzrData converted;
    const bool isChanged = ConvertPropertyValue(slot->entry->type, value, slot->value, converted);
    if (isChanged) Store(id, converted.ToInteger());
    return CommitPropertyValue(isChanged, *slot, converted, notify);
}

void OzrDisplayObject::Store(int id, int value) {
    switch (id) {
    case PropertyId::X: return StoreGeometry(x_, value, PlaceX);
    case PropertyId::Y: return StoreGeometry(y_, value, PlaceY);
    case PropertyId::Width: return StoreGeometry(width_, value, SizeX);
    case PropertyId::Height: return StoreGeometry(height_, value, SizeY);
    case DisplayId::Visible:
        isVisible_ = value != 0;
        pending_ |= Visibility;
        TellParent();
        return FollowState(true);
    case DisplayId::Active:
        isActive_ = value != 0;
        pending_ |= Activity;
        return FollowState(false);
    case PropertyId::TabIndex: tabIndex_ = value; return;
    case DisplayId::NextTabKey: nextTabKey_ = static_cast<int16_t>(value); return;
    case DisplayId::PrevTabKey: prevTabKey_ = static_cast<int16_t>(value); return;
    case DisplayId::AltKey: altKey_ = static_cast<int16_t>(value); return;
    case DisplayId::SkipTabFocus: skipsTabFocus_ = value != 0; return;
    }
}

void OzrDisplayObject::StoreGeometry(int& field, int value, uint8_t pending) {
    field = value;
    pending_ |= pending;
    TellParent();
}

void OzrDisplayObject::TellParent() const {
    if (OzrDisplayObject* parent = DisplayAbove()) parent->childrenChanged_ = true;
}

OzrDisplayObject* OzrDisplayObject::DisplayAbove() const {
    OzrObject* parent = ParentObject();
    return parent && parent->Class().IsDisplay() ? static_cast<OzrDisplayObject*>(parent) : nullptr;
}

bool OzrDisplayObject::OnChildAdded(OzrNode& child) {
    childrenChanged_ |= AsObject(&child)->Class().IsDisplay();
    return OzrObject::OnChildAdded(child);
}

bool OzrDisplayObject::OnChildRemoved(OzrNode& child) {
    childrenChanged_ |= AsObject(&child)->Class().IsDisplay();
    return OzrObject::OnChildRemoved(child);
}

bool OzrDisplayObject::IsShown() const {
    const OzrDisplayObject* parent = DisplayAbove();
    return isInteractive_ && (!parent || parent->LetsTakeFocus(*this));
}

// Only what hangs under a top-level window, or is the root itself, may take the focus.
void OzrDisplayObject::FollowState(bool countsAsRoot) {
    const OzrObject* above = ParentObject();
    while (above && !above->Class().Flags().topLevel && above->IsShown()) above = above->ParentObject();
    const bool hangs = above || (countsAsRoot && this == Context().Root());
    isInteractive_ = hangs && isVisible_ && isActive_;
}

void OzrDisplayObject::RequestFocus() {
    if (!IsShown()) return;
    isFocusRequested_ = true;
    MarkChanged();
    ContextOf(*this).Shell().OnObjectFocused(*this);
}

bool OzrDisplayObject::TakePending(int what) {
    const bool wasPending = IsPending(what);
    pending_ &= static_cast<uint8_t>(~what);
    return wasPending;
}

const OzrData* OzrDisplayObject::TakeChanged(int id) {
    OzrPropertySlot* slot = GetPropertyEntry(id);
    return slot && std::exchange(slot->isPending, false) ? &slot->value : nullptr;
}

OzrData OzrDisplayObject::ValueOf(int id) {
    OzrData value;
    GetProperty(id, value);
    return value;
}
