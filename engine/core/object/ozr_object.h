// The base of every script object: a node with a class, property slots and event handlers.
#pragma once

#include "engine/core/classes/ozr_class_descriptor.h"
#include "engine/core/classes/property_ids.h"
#include "engine/core/object/context_services.h"
#include "engine/core/object/object_memory.h"

class IOzrObject; // the designer's side of an object
class ObjectLayout;

// The values of a folded object's fields, and the layout that they belong to.
class FoldedFields {
public:
    FoldedFields() = default;
    explicit FoldedFields(const ObjectLayout& layout); // as in a new object
    FoldedFields(FoldedFields&& other) noexcept : block_(std::exchange(other.block_, nullptr)) {}
    FoldedFields& operator=(FoldedFields&& other) noexcept {
        std::swap(block_, other.block_);
        return *this;
    }
    ~FoldedFields() {
        if (block_) Free();
    }

    const ObjectLayout* Layout() const { return block_ ? block_->layout : nullptr; }
    OzrData& operator[](int32_t field) { return All()[field]; }
    const OzrData& operator[](int32_t field) const { return All()[field]; }
    std::span<const OzrData> Values() const;

private:
    struct Block { // in front of the values
        const ObjectLayout* layout;
    };
    OzrData* All() const { return reinterpret_cast<OzrData*>(block_ + 1); }
    void Free();

    Block* block_ = nullptr;
};

struct OzrPropertySlot {
    const OzrPropertyEntry* entry = nullptr;
    OzrData value;
    bool isPending = true; // changed and not yet applied to the view
};

// A handler that a script attached with catchevent or peekevent.
struct OzrEventHandler {
    OzrData selector, code;
    bool peeks = false;
    std::shared_ptr<const void> module; // the symbols of the defining code
};

// Where a function comes from: tells functions of one name apart.
struct FunctionOrigin {
    const OzrClassDescriptor* owningClass = nullptr; // whose body defined it
    uint32_t module = 0; // the defining code's; later loaded code has a higher one, 0: none
    bool isConstructor = false;
};

// Objects may outlive their context in a host's hands, so destructors must not use it.
class OzrObject : public OzrNode {
public:
    OzrObject(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name);
    ~OzrObject() override;
    static void* operator new(size_t size) { return ObjectMemory::Take(size); }
    static void operator delete(void* memory, size_t size) { ObjectMemory::Give(memory, size); }

    // Classes with a C++ class of their own override it, or their objects cannot be copied.
    OzrNode* Clone() const override;
    bool OnChildAdded(OzrNode& child) override;
    bool OnChildRemoved(OzrNode& child) override;
    void ForgetNodes() override;
    void Dump(std::FILE* file) const override;

    virtual bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result);
    virtual bool SetProperty(int id, const OzrData& value, bool notify);
    virtual bool SetPropertyFromView(int id, const OzrData& value);
    OzrPropertySlot* GetPropertyEntry(int id); // null: no such property, or it cannot be read
    bool GetProperty(int id, OzrData& result);
    // Classes that compute a property write it over the stored value. False: it cannot be read now.
    virtual bool ReadProperty(int /*id*/, OzrData& /*value*/) { return true; }
    // At least so many bytes of the value's text, for who needs no more. None: it is never long to make.
    virtual std::optional<std::string> BeginningOfValue(size_t /*length*/) { return {}; }
    virtual bool Initialize(std::span<OzrData> /*arguments*/) { return true; }
    virtual bool Create();
    virtual bool Update() { return OnUpdate(); }
    virtual bool Destroy();
    virtual bool CanAddChild(OzrObject& /*child*/, int32_t /*arrayIndex*/) { return true; }
    virtual OzrObject* CreateIterator(); // with one count; null for what has no elements

    using ValueSink = std::function<void(std::string_view name, std::string_view text)>;
    virtual bool CollectValues(const ValueSink& sink);
    virtual bool CollectChildValues(const ValueSink& sink);
    virtual bool OnBindingDependency(class OzrTrigger& /*binding*/, int /*property*/) { return true; }
    virtual bool ClearValue();
    virtual void OnDelete() {}
    virtual void OnTreeChanged() {}   // the topmost object hears of every change below it
    virtual void ReleaseReferences(); // those in properties; classes with others let go of them too
    virtual bool OnCreate() { return true; }
    virtual bool OnUpdate() { return true; }
    virtual bool OnDestroy() { return true; }

    // What the tree asks of visible objects.
    virtual bool LayOutChildren() { return true; }
    virtual bool IsChildOutside(const OzrObject& /*child*/) const { return false; } // of its visible area
    virtual bool IsWindowless() const { return false; }
    virtual bool IsWindowHidden() const { return false; }
    virtual bool IsShown() const { return true; } // visible and active, as are its parents
    virtual bool SetPaletteColor(int /*index*/, int /*red*/, int /*green*/, int /*blue*/) { return false; }

    virtual const FunctionOrigin* Origin() const { return nullptr; } // functions only
    virtual IOzrObject* DesignPart() { return nullptr; }

    IOzrContext& Context() const { return context_; }
    const OzrClassDescriptor& Class() const { return *class_; }
    OzrObject* ParentObject() const { return static_cast<OzrObject*>(Parent()); }

    bool IsCreated() const { return isCreated_; } // its view exists
    bool IsChanged() const { return isChanged_; } // waits for the synchronisation of views
    bool isTemporary = false;                     // made by the machine to hold a plain value
    bool isQueued = false;                        // an event that waits in the queue
    bool isModel = false;                         // others are copied from it; scripts never see it

    void MarkChanged(); // up to the top
    void AddEventHandler(OzrEventHandler handler) {
        if (!handlers_) handlers_ = std::make_unique<std::vector<OzrEventHandler>>();
        handlers_->push_back(std::move(handler));
    }
    std::span<const OzrEventHandler> EventHandlers() const {
        return handlers_ ? std::span<const OzrEventHandler>(*handlers_) : std::span<const OzrEventHandler>();
    }
    bool SetPropertyFromScript(int id, const OzrData& value);
    bool GetPropertyFromScript(int id, OzrData& result);
    // Numbers, the most frequent values, without the questions that others need. The number where it lies, or
    // null; and what SetProperty does with one, or false: an object whose other properties a script has
    // written may ask for events.
    const OzrData* PlainNumber() const {
        return class_->HasPlainNumber() && first_.value.IsNumber() ? &first_.value : nullptr;
    }
    bool SetPlainNumber(const OzrData& value) {
        if (!value.IsNumber() || !PlainNumber() || others_) return false;
        if (!first_.value.HasSameNumber(value)) {
            first_.value.PutNumberOf(value);
            first_.isPending = true;
            MarkChanged();
        }
        return true;
    }
    // The same for classes of texts, too.
    const OzrData* PlainValue() const {
        const bool isText = class_->HasPlainText() && first_.value.Type() == OzrDataType::String;
        return isText ? &first_.value : PlainNumber();
    }
    bool SetPlainValue(const OzrData& value);

    // A new object gets the children of the layout when somebody looks at them, in place of those that it
    // has. Until then it has a layout, and its fields are numbers here or, from when they are asked for as
    // such, objects. So are texts.
    void Fold(const ObjectLayout& layout);
    const ObjectLayout* Layout() const { return fields_.Layout(); } // while folded
    const OzrData* FieldValue(int32_t member) const; // null when it is an object, or no plain value
    bool SetFieldValue(int32_t member, const OzrData& value);
    // The same by its place among the fields, which the layout knows.
    OzrData* NumberInField(int32_t field) { return fields_[field].IsNumber() ? &fields_[field] : nullptr; }
    const OzrData* ValueInField(int32_t field) const {
        const OzrData& value = fields_[field];
        return value.IsNumber() || value.Type() == OzrDataType::String ? &value : nullptr;
    }
    OzrObject* ObjectInField(int32_t field) const { // null: nobody has asked for one yet
        const OzrData& value = fields_[field];
        return value.IsReference() ? static_cast<OzrObject*>(value.Node()) : nullptr;
    }
    bool SetValueInField(int32_t field, const OzrData& value);
    OzrObject& MakeMember(int32_t member);                             // for a function the object unfolds
    size_t CountFoldedMembers(const OzrClassDescriptor* wanted) const; // that are no objects yet

    bool HasOwnProperties() const { return others_ != nullptr; } // besides the first
    const OzrData& OwnValue() const { return first_.value; }

    bool IsKindOfClass(const OzrClassDescriptor& wanted) const { return class_->IsDerivedFrom(wanted); }
    bool IsKindOfClassName(const NameKey& name) const { return class_->IsDerivedFrom(name); }
    bool IsItemClassOf(const OzrClassDescriptor& container) const {
        return container.item && class_->IsDerivedFrom(*container.item);
    }
    bool IsClassOrNativeOf(const OzrClassDescriptor& wanted) const;

protected:
    OzrObject(const OzrObject& source); // for Clone

    const OzrData* ValueAt(int position) const; // as it is, without a slot of its own
    // For classes that compute properties; false: it cannot be read now, or is a secret.
    virtual bool ReadForDump(int /*id*/, OzrData& /*value*/) const { return true; }

    // Both work on what the declared type allows. The first says whether the value changes.
    bool ConvertPropertyValue(OzrDataType type, const OzrData& value, const OzrData& current,
                              OzrData& result) const;
    bool CommitPropertyValue(bool changed, OzrPropertySlot& slot, const OzrData& value, bool notify);

private:
    friend class OzrObjectManager;

    void MakeChildren() override;
    void ForgetFolded() override;
    NodeRef<OzrObject> TakeMember(int32_t member);
    OzrPropertySlot& SlotAt(int position);
    void PostChange(int eventCode, const OzrData& property);
    // None: the object has no such method.
    std::optional<bool> CallRunEditionMethod(int id, std::span<OzrData> arguments, OzrData& result);
    std::optional<bool> CallArrayMethod(int id, std::span<OzrData> arguments, OzrData& result);
    void DumpPlace(std::FILE* file) const;
    static void DumpProperty(std::FILE* file, const OzrPropertyEntry& entry, const OzrData& value);
    void ReportMissingProperty(int id) const;
    std::string_view MethodName(int id) const;

    bool isCreated_ = false, isChanged_ = true;
    IOzrContext& context_;
    const OzrClassDescriptor* class_;
    // The first property, the value of most classes, always has its own slot; the others have their class's
    // first values until one is written.
    OzrPropertySlot first_;
    std::unique_ptr<OzrPropertySlot[]> others_;
    std::unique_ptr<std::vector<OzrEventHandler>> handlers_;
    FoldedFields fields_;
};

inline OzrObject* AsObject(OzrNode* node) {
    return static_cast<OzrObject*>(node);
}
inline const OzrObject* AsObject(const OzrNode* node) {
    return static_cast<const OzrObject*>(node);
}
