// The base of every script object: a node with a class, property slots and event handlers.
#pragma once

#include "engine/core/context_services.h"
#include "engine/core/ozr_class_descriptor.h"

class IOzrObject; // the designer's side of an object

struct OzrPropertySlot {
    const OzrPropertyEntry* entry;
    OzrData value;
    bool isPending = true; // changed and not yet applied to the view
};

// A handler that a script attached with catchevent or peekevent.
struct OzrEventHandler {
    OzrData selector, code;
    bool peeks = false;
    std::shared_ptr<const void> module; // the symbols of the defining code
};

class OzrObject : public OzrNode {
public:
    OzrObject(IOzrContext& context, const OzrClassDescriptor& objectClass, std::string_view name);
    ~OzrObject() override;

    OzrNode* Clone() const override;
    bool OnChildAdded(OzrNode& child) override;
    bool OnChildRemoved(OzrNode& child) override;
    void Dump(std::FILE* file) const override;

    virtual bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result);
    virtual bool SetProperty(int id, const OzrData& value, bool notify);
    virtual bool SetPropertyFromView(int id, const OzrData& value);
    virtual OzrPropertySlot* GetPropertyEntry(int id); // an own slot, made on the first call
    virtual bool GetProperty(int id, OzrData& result);
    virtual bool Initialize(std::span<OzrData> arguments);
    virtual bool Create();
    virtual bool Update();
    virtual bool Destroy();
    virtual bool CanAddChild(OzrObject& child, int32_t arrayIndex);
    virtual OzrObject* CreateIterator();
    virtual bool CollectValues(const std::function<void(std::string_view, std::string_view)>& sink);
    virtual bool CollectChildValues(const std::function<void(std::string_view, std::string_view)>& sink);
    virtual bool OnBindingDependency(class OzrTrigger& binding, int property);
    virtual bool ClearValue();
    virtual void OnDelete() {}
    virtual void MarkChanged();
    virtual void ReleaseReferences();
    virtual bool OnCreate() { return true; }
    virtual bool OnUpdate() { return true; }
    virtual bool OnDestroy() { return true; }
    virtual bool LayOutChildren() { return true; } // containers only
    virtual bool IsWindowless() const { return false; }
    virtual IOzrObject* DesignPart() { return nullptr; }

    IOzrContext& Context() const { return context_; }
    const OzrClassDescriptor& Class() const { return *class_; }
    OzrObject* ParentObject() const { return static_cast<OzrObject*>(Parent()); }

    bool IsDeleted() const { return isDeleted_; }
    bool IsCreated() const { return isCreated_; }
    bool IsChanged() const { return isChanged_; }
    bool isTemporary = false; // made by the machine to hold a plain value
    bool isQueued = false;    // an event that waits in the queue

    void AddEventHandler(OzrEventHandler handler);
    bool SetPropertyFromScript(int id, const OzrData& value);
    bool GetPropertyFromScript(int id, OzrData& result);

    bool IsKindOfClass(const OzrClassDescriptor& wanted) const;
    bool IsKindOfClassName(std::string_view name) const;
    bool IsItemClassOf(const OzrClassDescriptor& container) const;
    bool IsClassOrNativeOf(const OzrClassDescriptor& wanted) const;

protected:
    OzrObject(const OzrObject& source); // for Clone
    bool ConvertPropertyValue(OzrDataType type, const OzrData& value, const OzrData& current,
                              OzrData& result) const;
    bool CommitPropertyValue(bool changed, OzrPropertySlot& slot, const OzrData& value, bool notify);

private:
    friend class OzrObjectManager;

    IOzrContext& context_;
    const OzrClassDescriptor* class_;
    bool isDeleted_ = false, isCreated_ = false, isChanged_ = true;
    std::vector<OzrPropertySlot> slots_; // empty while all properties have their first values
    std::vector<OzrEventHandler> handlers_;
};
