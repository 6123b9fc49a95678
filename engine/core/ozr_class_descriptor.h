// A finished class: its rows with the look-ups over them, its base, item class and native class. Built-in
// ones are shared by every context of one edition and API word; a script's classes belong to their class
// manager.
#pragma once

#include "engine/core/class_rows.h"

#include <memory>
#include <vector>

class OzrPackageDescriptor;

enum class ClassOrigin : uint8_t { BuiltIn = 0, Script = 1, Plugin = 2 };

// Kept with a class that a script defined; the machine fills it.
class IScriptClassPart {
public:
    virtual ~IScriptClassPart() = default;
};

class OzrClassDescriptor {
public:
    // The row must outlive the descriptor; classes made at run time keep theirs in `owned`.
    OzrClassDescriptor(const OzrClassEntry& row, const OzrPackageDescriptor* package, ApiRange api);
    ~OzrClassDescriptor();
    OzrClassDescriptor(const OzrClassDescriptor&) = delete;
    OzrClassDescriptor& operator=(const OzrClassDescriptor&) = delete;

    const OzrClassEntry& Row() const { return row_; }
    const std::string& Name() const { return name_; }
    uint32_t NameHash() const { return hash_; }
    ClassKind Kind() const { return row_.kind; }
    OzrDataType ValueType() const { return row_.valueType; }
    const OzrClassEntry::Flags& Flags() const { return row_.flags; }
    bool IsDisplay() const { return row_.kind == ClassKind::Display || row_.kind == ClassKind::Container; }

    // Own rows only, ignoring ASCII case, valid for the API word that the descriptor was built for; null when
    // absent.
    const OzrPropertyEntry* FindProperty(std::string_view name) const;
    const OzrPropertyEntry* FindPropertyByIndex(int id) const;
    const OzrMethodEntry* FindMethod(std::string_view name) const;
    const OzrMethodEntry* FindMethodByIndex(int id) const;
    const OzrMethodEntry* FindStaticMethod(std::string_view name) const;
    const OzrMethodEntry* FindStaticMethodByIndex(int id) const;
    const OzrEventEntry* FindEvent(std::string_view name) const;
    const OzrEventEntry* FindEventByCode(int code) const;
    const OzrConstantEntry* FindConstant(std::string_view name) const; // the bases' too

    // Properties valid for the API word, in row order, with their first values: objects copy them on the
    // first write.
    struct Slot {
        const OzrPropertyEntry* entry;
        OzrData initial;
    };
    const std::vector<Slot>& Slots() const { return slots_; }
    int SlotOf(int propertyId) const; // -1: no such property

    bool IsDerivedFrom(const OzrClassDescriptor& base) const; // true for the class itself
    const OzrClassDescriptor* NativeClass() const { return native_; }

    const OzrPackageDescriptor* package = nullptr;
    const OzrClassDescriptor* base = nullptr;
    const OzrClassDescriptor* item = nullptr;
    OzrObjectFactory factory = nullptr; // the edition's
    int depth = 0;
    int registrationIndex = 0;
    ApiRange api;
    ClassOrigin origin = ClassOrigin::BuiltIn;
    std::string definedIn; // a script class: the resource id of its code
    int32_t definedAt = 0;
    std::unique_ptr<IScriptClassPart> script;
    std::shared_ptr<void> owned;

private:
    friend class OzrClassCatalog;
    friend class OzrClassManager;
    struct Lookup; // member rows by lower-case name and by id

    const OzrClassEntry& row_;
    std::string name_;
    uint32_t hash_;
    const OzrClassDescriptor* native_ = nullptr;
    std::vector<Slot> slots_;
    std::unique_ptr<Lookup> lookup_;
};

class OzrPackageDescriptor {
public:
    std::string name;
    const OzrPackageEntry* row = nullptr; // null: made by a script or a plug-in
    std::string messageName, messageFile;
    ApiRange api{0x200, 0xFFFFFFFF};
    bool isPlugin = false;
    std::shared_ptr<void> library; // of a plug-in; goes last
};
