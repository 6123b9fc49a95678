// The nodes of one context as script objects: made, found, placed, appended, deleted, synchronised with their
// views.
#pragma once

#include "engine/core/object/object_layout.h"
#include "engine/core/object/ozr_node_manager.h"
#include "engine/core/object/ozr_object.h"

#include <chrono>
#include <unordered_map>

class OzrObjectManager : public OzrNodeManager {
public:
    explicit OzrObjectManager(IOzrContext& context);
    ~OzrObjectManager() override;

    void DetachAllNodes() override;
    bool AttachChild(OzrNode& parent, OzrNode& child, int32_t arrayIndex) override;
    void OnElementsAdded(OzrNode& first, OzrNode& last) override;
    int CompareChildren(const OzrNode& left, const OzrNode& right) const override;

    // New objects come with one count, which the caller holds; null with an error pending.
    OzrObject* CreateObject(const OzrClassDescriptor& objectClass, std::string_view name);
    OzrObject* CreateObjectByClassName(const NameKey& className, std::string_view name);
    OzrObject* CreateArrayObject(const NameKey& className, std::string_view name, int32_t count);
    OzrObject* CreateEventObject(OzrObject* target, int code, std::string_view name = {},
                                 std::string_view className = {});
    OzrObject* CreateExceptionObject(std::string_view package, int number,
                                     std::optional<std::string_view> text = {});
    OzrObject* CreateValueObject(const OzrData& value); // an unnamed Number, Date, Fixed or String

    // What new objects of a script's class begin with. Null when it is not known, or when it is known that
    // only running the class body makes it.
    const ObjectLayout* FindLayout(const OzrClassDescriptor& scriptClass) const;
    bool HasSoughtLayout(const OzrClassDescriptor& scriptClass) const {
        return layouts_.contains(scriptClass.ShapeWithoutChildren());
    }
    const ObjectLayout* KeepLayout(const OzrClassDescriptor& scriptClass,
                                   std::unique_ptr<ObjectLayout> layout);

    // Living children only. Among functions of one name an object's own goes before those of its classes,
    // those of derived classes before their bases', later code before earlier.
    OzrObject* FindChildObject(const OzrObject& parent, const NameKey& name) const;
    OzrObject* FindChildOfClass(const OzrObject& parent, const OzrClassDescriptor& wanted) const;
    OzrObject* FindFunctionOfModule(const OzrObject& parent, uint32_t module) const;
    OzrObject* FindConstructor(const OzrObject& object, const OzrClassDescriptor& owningClass) const;
    std::vector<OzrObject*>
    ListChildren(const OzrObject& parent) const; // without functions and members of arrays
    NodeRef<OzrObject> FindObjectByPath(std::string_view path, OzrObject* base = nullptr);
    NodeRef<OzrObject> ObjectOfValue(OzrData value);
    OzrData ResolveMember(OzrObject& object, const NameKey& name) const; // a child or what its class offers
    OzrData ResolveClassMember(OzrObject& object,
                               const NameKey& name) const; // without a look at its children
    OzrObject* FindEnclosingPageForm(OzrObject& object) const;
    size_t CountObjects(const OzrClassDescriptor* wanted) const; // living ones; without a class all

    // The compiler asks for the first, the machine for the others; they report what they refuse.
    bool NormalizeChildClassName(const OzrClassDescriptor& parent, std::string& className,
                                 std::string& valueType) const;
    bool CheckChildAllowed(OzrObject& parent, const OzrClassDescriptor& childClass,
                           const OzrClassDescriptor* valueClass, int32_t arrayIndex) const;
    bool CheckAppendAllowed(OzrObject& parent, const OzrClassDescriptor& childClass,
                            int32_t arrayIndex) const;

    // Script methods that every object has.
    bool AppendChild(OzrObject& parent, std::span<OzrData> arguments);
    bool FindChildMethod(OzrObject& receiver, std::span<OzrData> arguments, OzrData& result);
    bool FindObjectMethod(OzrObject& receiver, std::span<OzrData> arguments, OzrData& result);
    bool GetChildObjects(OzrObject& receiver, OzrData& result);

    // Deleted objects stay in the tree until the next synchronisation.
    bool DeleteObject(OzrObject& object);
    bool DeleteArrayElements(OzrObject& array);
    bool CanCreate(OzrObject& object);
    bool SyncViews(OzrObject& root);
    bool SortChildrenByDisplayOrder(OzrObject& parent);
    bool NotifyRoot(int index, int red, int green, int blue);

    void RaiseError(int number, MessageArguments arguments = {}) const;

    // How often CreateObject looks whether memory is short, and sweeps when it is; 0: never.
    std::chrono::seconds memoryCheckInterval{0};

private:
    void CheckMemory();
    NodeRef<OzrObject> FindObjectByHandle(std::string_view path);
    bool HasNamesake(const OzrObject& parent, const NameKey& name) const;
    void MarkDeleted(OzrObject& object);
    void RemoveDeleted(OzrObject& object);
    bool SyncView(OzrObject& object);
    void ReportLeftovers() const;

    IOzrContext& context_;
    std::unordered_map<Shape, std::unique_ptr<ObjectLayout>> layouts_; // by the shape that the class gives
    std::chrono::steady_clock::time_point lastMemoryCheck_;
};
