#include "engine/core/object/ozr_object.h"

#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/object/array_iterator.h"
#include "engine/core/object/ozr_object_manager.h"
#include "engine/core/value/ozr_errors.h"

#include <typeinfo>

OzrObject::OzrObject(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name)
    : OzrNode(name), context_(context), class_(&objectClass) {
    const auto defaults = objectClass.Defaults();
    if (!defaults.empty()) first_ = {defaults.front().entry, defaults.front().initial, true};
    SetShape(objectClass.ShapeWithoutChildren());
    if (context_.HasDebugger()) context_.OnCreated(*this);
}

OzrObject::OzrObject(const OzrObject& source)
    : OzrNode(source),
      isTemporary(source.isTemporary),
      context_(source.context_),
      class_(source.class_),
      first_{source.first_.entry, source.first_.value, true} {
    if (source.others_)
        for (size_t i = 1; i < class_->Defaults().size(); i++)
            SlotAt(static_cast<int>(i)).value = source.others_[i - 1].value;
    SetShape(NewShape());
    if (context_.HasDebugger()) context_.OnCreated(*this);
}

OzrObject::~OzrObject() {
    if (Layout()) OzrObject::ForgetFolded();
}

OzrNode* OzrObject::Clone() const {
    return typeid(*this) == typeid(OzrObject) ? new OzrObject(*this) : nullptr;
}

bool OzrObject::OnChildAdded(OzrNode& child) {
    AsObject(&child)->MarkChanged();
    return true;
}

bool OzrObject::OnChildRemoved(OzrNode& child) {
    AsObject(&child)->MarkChanged();
    return true;
}

void OzrObject::MarkChanged() {
    OzrObject* top = this;
    top->isChanged_ = true;
    while (OzrObject* parent = top->ParentObject()) {
        top = parent;
        top->isChanged_ = true;
    }
    top->OnTreeChanged();
}

bool OzrObject::Create() {
    if (!OnCreate()) return false;
    isCreated_ = true;
    return true;
}

bool OzrObject::Destroy() {
    if (!OnDestroy()) return false;
    isCreated_ = false;
    return true;
}

const OzrData* OzrObject::ValueAt(int position) const {
    if (position < 0) return nullptr;
    if (position == 0) return &first_.value;
    return others_ ? &others_[position - 1].value : &class_->Defaults()[position].initial;
}

OzrPropertySlot& OzrObject::SlotAt(int position) {
    if (position == 0) return first_;
    if (!others_) {
        const auto defaults = class_->Defaults().subspan(1);
        others_ = std::make_unique<OzrPropertySlot[]>(defaults.size());
        for (size_t i = 0; i < defaults.size(); i++)
            others_[i] = {defaults[i].entry, defaults[i].initial, true};
    }
    return others_[position - 1];
}

OzrPropertySlot* OzrObject::GetPropertyEntry(int id) {
    const int position = class_->SlotOf(id);
    if (position < 0) return nullptr;
    OzrPropertySlot& slot = SlotAt(position);
    return ReadProperty(id, slot.value) ? &slot : nullptr;
}

bool OzrObject::GetProperty(int id, OzrData& result) {
    const int position = class_->SlotOf(id);
    const OzrData* value = ValueAt(position);
    if (!value) return false;
    result = *value;
    if (class_->Defaults()[position].entry->flags & PropertyFlag::Volatile)
        SlotAt(position).value.ResetToTypeDefault();
    return ReadProperty(id, result);
}

bool OzrObject::SetProperty(int id, const OzrData& value, bool notify) {
    OzrPropertySlot* slot = GetPropertyEntry(id);
    if (!slot) return false;
    // An untyped value keeps the type that its class or declaration gave it.
    const bool keepsType = id == PropertyId::Value && slot->entry->type == OzrDataType::Undefined;
    OzrData converted;
    const bool changed = ConvertPropertyValue(keepsType ? slot->value.Type() : slot->entry->type, value,
                                              slot->value, converted);
    return CommitPropertyValue(changed, *slot, converted, notify);
}

bool OzrObject::SetPropertyFromView(int id, const OzrData& value) {
    if (class_->SlotOf(id) < 0) return false;
    context_.ChangeFromView([self = NodeRef<OzrObject>(this), id, value] {
        self->SetProperty(id, value, true);
        if (OzrPropertySlot* slot = self->GetPropertyEntry(id)) slot->isPending = false;
    });
    return true;
}

bool OzrObject::ConvertPropertyValue(OzrDataType type, const OzrData& value, const OzrData& current,
                                     OzrData& result) const {
    switch (type) {
    case OzrDataType::Undefined:
    case OzrDataType::Bytecode: result = value; return true;
    case OzrDataType::Boolean:
        result.SetInteger(value.ToBoolean());
        return value.ToBoolean() != current.ToBoolean();
    case OzrDataType::Integer:
    case OzrDataType::Number:
        result.SetNumber(value.ToDouble());
        return result.ToDouble() != current.ToDouble();
    case OzrDataType::Date: {
        const OzrLocale& locale = context_.Locale();
        result.SetDateSerial(value.ToDateValue(&locale));
        return result.Number() != current.ToDateValue(&locale);
    }
    case OzrDataType::String:
        if (value.Type() == OzrDataType::String)
            result = value;
        else
            result.SetString(value.GetText());
        return current.Type() == OzrDataType::String ? result.Text() != current.Text()
                                                     : result.Text() != current.GetText();
    case OzrDataType::Fixed:
        if (value.Type() == OzrDataType::Fixed)
            result = value;
        else
            result.SetFixed(value.ToFixed());
        return value.IsNotEqual(current);
    default: result = value; return current.IsNotEqual(value);
    }
}

bool OzrObject::CommitPropertyValue(bool changed, OzrPropertySlot& slot, const OzrData& value, bool notify) {
    const int id = slot.entry->id;
    if (changed) {
        slot.value = value;
        slot.isPending = true;
        MarkChanged();
        if (notify)
            PostChange(EventCode::PropertyChanged, OzrData::OfInteger(id));
        else if (context_.IsOnVmThread())
            context_.Bindings().NotifyChange(*this, id);
        OzrData wantsChange;
        if (id == PropertyId::Value && GetProperty(PropertyId::UseChange, wantsChange) &&
            wantsChange.ToBoolean())
            PostChange(EventCode::Change, OzrData::OfInteger(0));
    }
    if (slot.entry->flags & PropertyFlag::Volatile) slot.value.ResetToTypeDefault();
    return true;
}

void OzrObject::PostChange(int eventCode, const OzrData& property) {
    OzrObject* event = context_.Objects().CreateEventObject(this, eventCode);
    if (!event) return;
    if (OzrPropertySlot* slot = event->GetPropertyEntry(PropertyId::EventProperty)) slot->value = property;
    context_.PostEvent(*event);
}

void OzrObject::ReportMissingProperty(int id) const {
    context_.Errors().SetError("OZR",
                               id == PropertyId::Value ? OzrErrors::NoValueProperty : OzrErrors::NoSuchMember,
                               {class_->Name()});
}

bool OzrObject::SetPropertyFromScript(int id, const OzrData& value) {
    const OzrPropertySlot* slot = GetPropertyEntry(id);
    if (!slot) {
        ReportMissingProperty(id);
        return false;
    }
    if (!(slot->entry->flags & (isCreated_ ? PropertyFlag::Writable : PropertyFlag::Initialised))) {
        context_.Errors().SetError("OZR", isCreated_ ? OzrErrors::NotWritable : OzrErrors::NotInitialisable,
                                   {class_->Name(), slot->entry->name});
        return false;
    }
    return SetProperty(id, value, false);
}

bool OzrObject::GetPropertyFromScript(int id, OzrData& result) {
    const OzrPropertyEntry* entry = class_->FindPropertyByIndex(id);
    if (!entry) {
        if (context_.Errors().IsClear()) ReportMissingProperty(id);
        return false;
    }
    if (!(entry->flags & PropertyFlag::Readable)) {
        context_.Errors().SetError("OZR", OzrErrors::NotReadable, {class_->Name(), entry->name});
        return false;
    }
    const bool isRead = GetProperty(id, result);
    if (!isRead && context_.Errors().IsClear())
        context_.Errors().SetError("OZR", OzrErrors::NoSuchMember, {class_->Name()});
    return isRead;
}

bool OzrObject::ClearValue() {
    const OzrPropertySlot* slot = GetPropertyEntry(PropertyId::Value);
    if (!slot) return true;
    if (!(slot->entry->flags & PropertyFlag::Writable)) return false;
    OzrData initial = slot->value;
    if (slot->entry->type == OzrDataType::Undefined)
        initial.ResetToTypeDefault();
    else
        initial = InitialValue(slot->entry->type);
    return SetProperty(PropertyId::Value, initial, false);
}

void OzrObject::ReleaseReferences() {
    // Without slots of their own the properties refer to nothing.
    const size_t ownSlots = others_ ? class_->Defaults().size() : first_.entry ? 1 : 0;
    for (size_t i = 0; i < ownSlots; i++) {
        OzrPropertySlot& slot = SlotAt(static_cast<int>(i));
        if (slot.entry->type == OzrDataType::Reference) slot.value.SetReference(nullptr);
    }
}

void OzrObject::ForgetNodes() {
    if (Layout()) ForgetFolded();
    ReleaseReferences();
    first_.value.SetUndefined();
    others_.reset();
    handlers_.reset();
}

bool OzrObject::IsClassOrNativeOf(const OzrClassDescriptor& wanted) const {
    const OzrClassDescriptor& native = wanted.NativeClass();
    return class_ == &native || &class_->NativeClass() == &native;
}

OzrObject* OzrObject::CreateIterator() {
    if (!IsArray()) return nullptr;
    OzrObject* iterator = context_.Objects().CreateObjectByClassName("_iterator", {});
    if (auto* elements = dynamic_cast<IArrayIterator*>(iterator)) elements->Iterate(*this);
    return iterator;
}

bool OzrObject::CollectValues(const ValueSink& sink) {
    OzrData value;
    if (GetProperty(PropertyId::Value, value)) sink(Name(), value.GetText());
    return true;
}

bool OzrObject::CollectChildValues(const ValueSink& sink) {
    for (OzrNode* each = FirstChild(); each; each = each->NextSibling()) {
        OzrObject& child = *AsObject(each);
        const bool isMember = child.Kind() == NodeKind::Array || child.Kind() == NodeKind::Template;
        if (child.IsDeleted() || isMember || child.Class().IsFunction()) continue;
        OzrData value;
        if (child.GetProperty(PropertyId::Value, value)) sink(child.Name(), value.GetText());
    }
    return true;
}
