// The constant rows with which a room describes its packages, classes and members. Nothing is written into
// them: the descriptors made of them (ozr_class_descriptor.h) hold what is looked up and resolved.
#pragma once

#include "engine/core/classes/api_range.h"
#include "engine/core/value/ozr_data.h"

#include <span>

class IOzrContext;
class OzrClassDescriptor;
class OzrObject;

enum class ClassKind : uint8_t { Object = 1, Control = 2, Container = 3, Function = 4 };

// What the designer does with a member that its user's scripts call while they are only designed.
enum class AtDesign : uint8_t { Runs, Ignored, Refused };

struct OzrConstantEntry {
    const char* name; // a name that starts with a digit only serves as a default value
    OzrDataType type = OzrDataType::Integer;
    int32_t integer = 0;
    const char* text = nullptr;
    double number = 0;
    ApiRange api{};
};

namespace PropertyFlag {
constexpr uint8_t Initialised = 1; // writable in the declaration
constexpr uint8_t Readable = 2;
constexpr uint8_t Writable = 4;    // at run time
constexpr uint8_t Volatile = 0x10; // forgets its value when it is read
}

// What a member answers for a plain value of its class, without an object around it: the frequent and simple
// cases. The result may be the place of the value or of an argument. False: nothing has happened, and the
// object's own member does it.
using OzrValueMethod = bool (*)(IOzrContext&, const OzrData& value, std::span<const OzrData> arguments,
                                OzrData& result);

struct OzrPropertyEntry {
    const char* name;
    int16_t id;
    OzrDataType type = OzrDataType::Undefined; // undefined: any
    uint8_t flags = PropertyFlag::Initialised | PropertyFlag::Readable | PropertyFlag::Writable;
    std::span<const OzrConstantEntry> constants{}; // the first one is the default value
    struct Range {
        int32_t low, high;
    };
    const Range* range = nullptr;
    int32_t attribute = 0; // for the designer
    ApiRange api{};
    OzrValueMethod readValue = nullptr; // what it reads for a plain value, without arguments
    bool isOtherName = false;           // of the member that has its number
};

struct OzrMethodEntry {
    const char* name;
    int16_t id;
    const char* returnType = "void";
    bool hasResult = false; // else the machine clears the result
    int16_t minArguments = 0;
    int16_t maxArguments = 0; // -1: no limit
    bool keepsObject = false; // does not change its object: bindings may call it, no view is synchronised
    bool changesAll = true;   // what reads anything in its object runs again; else only what the changes tell
    AtDesign atDesign = AtDesign::Runs;
    const char* arguments = ""; // their names, for call tips
    bool isOverload = false;
    ApiRange api{};
    OzrValueMethod valueMethod = nullptr; // what the method would change goes with the object
    bool isOtherName = false;             // of the method that has its number
};

struct OzrEventEntry {
    const char* name; // "Clicked"
    int32_t code;
    const char* handler; // "OnClicked"
    ApiRange api{};
};

using OzrObjectFactory = OzrObject* (*)(IOzrContext&, const OzrClassDescriptor&, std::string_view name);

struct OzrClassEntry {
    const char* name;
    ClassKind kind = ClassKind::Object;
    OzrDataType valueType = OzrDataType::Undefined; // of property 0 when that is declared untyped
    struct Flags {
        bool attachable = false; // objects may be placed in the object tree
        bool focusable = false;
        bool topLevel = false; // placed only under the root; ends upward searches
        bool notAsElement = false;
        bool notInArrays = false; // neither element nor child of an array
        bool itemOnly = false;    // must be the item class of its parent
        bool arrayOnly = false;
        bool innerDisplay = false;    // lives inside a window
        bool arrayedChildren = false; // a container that manages arrayed display children
        bool singleChild = false;
        bool inForms = false;    // a form may declare it directly
        bool structured = false; // fixed structure: not made by "new"
        bool plainValue = false; // no C++ class of its objects has a say in their value
    } flags{};
    const char* itemClass = nullptr; // "+" and "*" in front widen what a container accepts
    const char* baseClass = nullptr;
    OzrObjectFactory factory = nullptr;             // none: abstract
    int32_t number = 0;                             // within its package
    std::span<const OzrPropertyEntry> properties{}; // inherited ones too, unless inheritsProperties
    std::span<const OzrMethodEntry> methods{}; // own ones; those of the base classes follow by themselves
    std::span<const OzrEventEntry> events{};
    std::span<const OzrConstantEntry> constants{};
    std::span<const OzrMethodEntry> staticMethods{};
    bool inheritsMethods = true;
    bool inheritsProperties = false; // those of the base class's row follow its own
};

// A block of raw text in a script and the object that it builds: csv (a, b) { ... }
using OzrLiteralBuilder = OzrObject* (*)(IOzrContext&, const struct OzrLiteralTypeEntry&,
                                         const OzrData& literal);

struct OzrLiteralTypeEntry {
    const char* tag; // "<csv>"
    const char* className;
    const char* opening;
    const char* closing;
    OzrLiteralBuilder builder;
    ApiRange api{};
};

// The operators that classes may answer, by their instructions.
namespace OperatorCode {
constexpr int Stream = 55;
constexpr int Index = 62;
}

// An operation that a class offers to an operator of the language.
using OzrOperatorFunction = bool (*)(IOzrContext&, const struct OzrOperatorEntry&, OzrObject& left,
                                     const OzrData& right, OzrData& result);

struct OzrOperatorEntry {
    int32_t opcode;        // OperatorCode
    const char* className; // "[]": arrays of objects
    const char* operand;   // "[]", a literal's tag or a class name
    OzrOperatorFunction function;
    OzrOperatorFunction pathFunction = nullptr; // used by object paths where there is one
    // For classes that keep plain values: the value alone, and storing one (the result is what to store),
    // where nothing needs a reference to the place.
    OzrOperatorFunction readFunction = nullptr;
    OzrOperatorFunction storeFunction = nullptr;
    // Where the value with that key lies, to read it or to put a number, text or object there. Null: the
    // other functions are asked.
    OzrData* (*placeFunction)(OzrObject& object, const OzrData& key) = nullptr;
    ApiRange api{};
};

struct OzrPackageEntry {
    const char* name;
    double version = 4.45;
    int32_t kindWord = 3;
    int32_t code = 0x5000;
    const char* messageName = nullptr; // "func"
    const char* messageFile = nullptr; // "func_msg.xml"
    std::span<const OzrClassEntry* const> classes{};
    std::span<const OzrConstantEntry> constants{};
    std::span<const OzrLiteralTypeEntry> literalTypes{};
    std::span<const OzrOperatorEntry> operators{};
    ApiRange api{};
};
