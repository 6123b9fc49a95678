// A finished class: its rows with the look-ups over them, its base, item class and native class. Built-in
// ones are shared by every context of one edition and API word; a script's classes belong to their class
// manager.
#pragma once

#include "engine/core/classes/member_table.h"

#include <memory>

class OzrPackageDescriptor;

enum class ClassOrigin : uint8_t { BuiltIn = 0, Script = 1, Plugin = 2 };

// Kept with a class that a script defined; the machine fills it.
class IScriptClassPart {
public:
    virtual ~IScriptClassPart() = default;
};

// A property with its first value, which objects copy on the first write.
struct OzrPropertyDefault {
    const OzrPropertyEntry* entry;
    OzrData initial;
};

// What a property of that type holds before anything is stored.
OzrData InitialValue(OzrDataType type);

// A class's row and those of its bases, itself first.
using ClassLine = std::span<const OzrClassEntry* const>;

// The members that exist for one edition and API word. Classes that add none share those of their base.
struct OzrClassMembers {
    OzrClassMembers(ClassLine line, Edition edition, uint16_t apiWord);

    MemberTable<OzrPropertyEntry> properties;
    MemberTable<OzrMethodEntry> methods;
    MemberTable<OzrEventEntry> events;
    MemberTable<OzrConstantEntry> constants;
    MemberTable<OzrMethodEntry> staticMethods;
    std::vector<OzrPropertyDefault> defaults; // of the properties, in their order
};

class OzrClassDescriptor {
public:
    // A built-in class, or one of a plug-in, whose row `owned` keeps.
    OzrClassDescriptor(ClassLine line, Edition edition, uint16_t apiWord);
    // A script's class: everything as in the base, with the factory of its native class.
    OzrClassDescriptor(std::string_view name, const OzrClassDescriptor& baseClass);
    OzrClassDescriptor(const OzrClassDescriptor&) = delete;
    OzrClassDescriptor& operator=(const OzrClassDescriptor&) = delete;

    const OzrClassEntry& Row() const { return row_; }
    const std::string& Name() const { return name_; }
    NameKey Key() const { return {name_, nameHash_}; }
    ClassKind Kind() const { return row_.kind; }
    OzrDataType ValueType() const { return row_.valueType; }
    const OzrClassEntry::Flags& Flags() const { return row_.flags; }
    bool IsDisplay() const { return row_.kind == ClassKind::Control || row_.kind == ClassKind::Container; }
    bool IsFunction() const { return row_.kind == ClassKind::Function; }
    bool IsCreatableByNew() const;

    // The class's own rows that exist for the API word, by name without letter case; null when absent.
    const OzrPropertyEntry* FindProperty(const NameKey& name) const {
        return members_->properties.Find(name);
    }
    const OzrPropertyEntry* FindPropertyByIndex(int id) const { return members_->properties.FindById(id); }
    const OzrMethodEntry* FindMethod(const NameKey& name) const { return members_->methods.Find(name); }
    const OzrMethodEntry* FindMethodByIndex(int id) const { return members_->methods.FindById(id); }
    const OzrMethodEntry* FindStaticMethod(const NameKey& name) const {
        return members_->staticMethods.Find(name);
    }
    const OzrMethodEntry* FindStaticMethodByIndex(int id) const {
        return members_->staticMethods.FindById(id);
    }
    const OzrEventEntry* FindEvent(const NameKey& name) const { return members_->events.Find(name); }
    const OzrEventEntry* FindEventByCode(int code) const { return members_->events.FindById(code); }
    const OzrConstantEntry* FindConstant(const NameKey& name) const; // the bases' too
    const OzrClassMembers& Members() const { return *members_; }

    std::span<const OzrPropertyDefault> Defaults() const { return members_->defaults; }
    int SlotOf(int propertyId) const { return members_->properties.PositionOf(propertyId); } // -1: none
    // The value is a number, or a text, that scripts read and write without any condition.
    bool HasPlainNumber() const { return plainType_ == OzrDataType::Number; }
    bool HasPlainText() const { return plainType_ == OzrDataType::String; }
    Shape ShapeWithoutChildren() const { return shape_; } // of its objects

    bool IsDerivedFrom(const OzrClassDescriptor& wanted) const; // true for the class itself
    bool IsDerivedFrom(const NameKey& className) const;
    const OzrClassDescriptor& NativeClass() const; // the built-in class that it derives from, or itself

    const OzrPackageDescriptor* package = nullptr;
    const OzrClassDescriptor* base = nullptr;
    const OzrClassDescriptor* item = nullptr;        // of the children that a container manages
    OzrObjectFactory factory = nullptr;              // the edition's; none: abstract
    const OzrOperatorEntry* indexOperator = nullptr; // what object[key] does
    int depth = 0;
    int registrationIndex = 0; // from 1
    ApiRange api;
    ClassOrigin origin = ClassOrigin::BuiltIn;
    std::string definedIn; // a script's class: the resource id of its code
    int32_t definedAt = 0;
    std::unique_ptr<IScriptClassPart> script;
    std::shared_ptr<const void> owned;

private:
    std::string name_;
    uint32_t nameHash_;
    OzrClassEntry row_;
    std::shared_ptr<const OzrClassMembers> members_;
    OzrDataType plainType_; // undefined for all others
    const Shape shape_ = NewShape();
};

class OzrPackageDescriptor {
public:
    OzrPackageDescriptor() = default;
    OzrPackageDescriptor(const OzrPackageEntry& package, Edition edition);

    bool IsBuiltIn() const { return row != nullptr; }

    std::string name;
    const OzrPackageEntry* row = nullptr; // null: made by a script or a plug-in
    std::string messageName, messageFile;
    ApiRange api;
    bool isPlugin = false;
    std::shared_ptr<void> library; // of a plug-in; goes last
};
