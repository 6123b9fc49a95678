// The nodes of one context as script objects: made, found, placed, appended, deleted, synchronised with their
// views.
#pragma once

#include "engine/core/ozr_node_manager.h"
#include "engine/core/ozr_object.h"

class OzrObjectManager : public OzrNodeManager {
public:
    explicit OzrObjectManager(IOzrContext& context);

    void DetachAllNodes() override;
    bool AttachChild(OzrNode& parent, OzrNode& child, int32_t arrayIndex) override;
    int CompareChildren(const OzrNode& left, const OzrNode& right) const override;

    // New objects come with one count, which the caller holds; null with an error pending.
    OzrObject* CreateObject(const OzrClassDescriptor& objectClass, std::string_view name);
    OzrObject* CreateObjectByClassName(std::string_view className, std::string_view name);
    OzrObject* CreateArrayObject(std::string_view className, std::string_view name, int32_t count);
    OzrObject* CreateEventObject(OzrObject* target, int code, std::string_view name = {},
                                 std::string_view className = {});
    OzrObject* CreateExceptionObject(std::string_view package, int number,
                                     std::optional<std::string_view> text = {});

    OzrObject* FindChildObject(const OzrObject& parent, std::string_view name) const;
    OzrObject* FindChildOfClass(const OzrObject& parent, const OzrClassDescriptor& wanted) const;
    OzrObject* FindObjectByPath(std::string_view path, OzrObject* base = nullptr);
    OzrData ResolveMember(OzrObject& object, std::string_view name);
    OzrObject* FindEnclosingPageForm(OzrObject& object) const;

    bool NormalizeChildClassName(const OzrClassDescriptor& parent, std::string& className,
                                 std::string& valueType) const;
    bool CheckChildAllowed(OzrObject& parent, const OzrClassDescriptor& childClass,
                           const OzrClassDescriptor* valueClass, std::string_view name, int32_t arrayIndex);
    bool CheckAppendAllowed(OzrObject& parent, const OzrClassDescriptor& childClass,
                            const OzrClassDescriptor* valueClass, std::string_view name, int32_t arrayIndex);

    // Script methods that every object has.
    bool AppendChild(OzrObject& parent, std::span<OzrData> arguments);
    bool FindChildMethod(OzrObject& receiver, std::span<OzrData> arguments, OzrData& result);
    bool FindObjectMethod(OzrObject& receiver, std::span<OzrData> arguments, OzrData& result);
    bool GetChildObjects(OzrObject& receiver, OzrData& result);

    bool DeleteObject(OzrObject& object);
    bool DeleteArrayElements(OzrObject& array);
    bool CanCreate(OzrObject& object);
    bool SyncViews(OzrObject& root);
    bool SortChildrenByDisplayOrder(OzrObject& parent);

private:
    IOzrContext& context_;
};
