// The tagged value of the script engine: 16 bytes, plain for scalars, counted for texts, code and references.
#pragma once

#include "engine/core/ozr_bytecode.h"
#include "engine/core/ozr_node.h"
#include "engine/core/ozr_text.h"

#include <cstring>
#include <optional>
#include <string>
#include <string_view>

class OzrClassDescriptor;
struct OzrLocale;
struct OzrConstantEntry;
struct OzrPackageDescriptor;

enum class OzrDataType : uint8_t {
    Undefined = 0,
    Null = 1,
    Boolean = 2,
    Integer = 3,
    Number = 4,
    Date = 5,
    String = 6,
    Object = 7, // the bytes of a literal block
    Bytecode = 8,
    Fixed = 9, // the value x 10000
    Pointer = 10,
    Handle = 11, // a counted box that holds another value
    Reference = 12,
    Operator = 13,
    PropertyName = 14, // these two only have names: no value carries them
    FunctionName = 15,
    ByteString = 21,
};

// What a reference designates. Kinds 14 to 16 count their node.
enum class ReferenceKind : uint8_t {
    Unresolved = 0,
    Property = 14,
    Method = 15,
    Object = 16,
    Variable = 17,   // of the running frame
    Descriptor = 19, // a class or a package
    StaticMethod = 20,
    Constant = 22,
};

class OzrData {
public:
    OzrData() noexcept : payload_{} {}
    OzrData(const OzrData& other) noexcept { CopyBits(other), AddCount(); }
    OzrData(OzrData&& other) noexcept {
        CopyBits(other);
        other.Forget();
    }
    OzrData& operator=(const OzrData& other) noexcept {
        other.AddCount(); // before letting go: both may hold the same thing
        DropCount();
        CopyBits(other);
        return *this;
    }
    OzrData& operator=(OzrData&& other) noexcept {
        if (this != &other) {
            DropCount();
            CopyBits(other);
            other.Forget();
        }
        return *this;
    }
    ~OzrData() { DropCount(); }

    OzrDataType Type() const { return type_; }
    bool IsPlain() const { return type_ <= OzrDataType::Fixed; } // needs no resolving
    bool IsNull() const { return type_ == OzrDataType::Null; }
    bool IsUndefined() const { return type_ == OzrDataType::Undefined; }
    bool IsReference() const { return type_ == OzrDataType::Reference; }
    bool IsReference(ReferenceKind kind) const { return IsReference() && kind_ == kind; }

    // What the value holds; each is meant for values of its own type only.
    int32_t Integer() const { return payload_.integer; } // boolean, integer, operator
    double Number() const { return payload_.number; }    // number, date
    int64_t Fixed() const { return payload_.fixed; }
    void* Pointer() const { return payload_.pointer; }
    std::string_view Text() const { return payload_.text ? payload_.text->View() : std::string_view(); }
    OzrText* SharedText() const { return payload_.text; } // null: the empty text
    OzrBytecode* Code() const { return payload_.code; }
    ReferenceKind Kind() const { return kind_; }
    int32_t Index() const { return index_; }
    OzrNode* Node() const { return payload_.node; }
    OzrClassDescriptor* Class() const { return static_cast<OzrClassDescriptor*>(payload_.pointer); }

    void SetUndefined() { SetPlain(OzrDataType::Undefined, 0); }
    void SetNull() { SetPlain(OzrDataType::Null, 0); }
    void SetInteger(int32_t value) { SetPlain(OzrDataType::Integer, value); }
    void SetBoolean(bool value) { SetPlain(OzrDataType::Boolean, value); }
    void SetOperator(int32_t code) { SetPlain(OzrDataType::Operator, code); }
    void SetNumber(double value); // an integer when it is one of 32 bits; not-a-number gives 0
    void SetDouble(double value); // a number as it is
    void SetDateSerial(double serial);
    void SetFixed(int64_t value);
    void SetString(std::string_view text);
    void SetTextTyped(std::string_view text, OzrDataType type); // string, object, byte string
    void SetBytecode(std::string code);
    void SetPointer(void* pointer);
    void SetReference(OzrNode* node, ReferenceKind kind = ReferenceKind::Object, int32_t index = 0);
    void SetVariable(int32_t index);
    void SetDescriptor(void* descriptor, ReferenceKind kind = ReferenceKind::Descriptor, int32_t index = 0);

    // Handles: copies share the box; it goes with its last holder.
    void SetHandle(const OzrData* target = nullptr); // a new box holding a copy, or null
    OzrData& HandleTarget() const;
    void SetHandleTargetValue(const OzrData* source);

    void ResetToTypeDefault();

    // Appends to a string in place when nobody else holds its text.
    void AppendText(std::string_view more);

    OzrData& AssignBool(bool value) { return SetInteger(value), *this; }
    OzrData& AssignInt(int32_t value) { return SetInteger(value), *this; }
    OzrData& AssignDouble(double value) { return SetNumber(value), *this; }
    OzrData& AssignFixed(int64_t value) { return SetFixed(value), *this; }
    OzrData& AssignText(std::string_view text) { return SetString(text), *this; }

    // Decodes one item of a literal block at the offset and moves it on; undefined at the end.
    OzrData ReadValueAt(size_t& offset) const;

    bool ToBoolean() const;
    int32_t ToInteger() const;
    double ToDouble() const;
    int64_t ToFixed() const;
    double ToDateValue(const OzrLocale* locale) const;

    OzrData Add(const OzrData& right) const;
    OzrData Subtract(const OzrData& right) const;
    OzrData Multiply(const OzrData& right) const;
    OzrData Divide(const OzrData& right) const;
    OzrData Modulo(const OzrData& right) const;
    OzrData Negate() const;
    OzrData Concat(std::string_view text) const;

    enum class Order : int8_t { Less = -1, Equal = 0, Greater = 1, Unequal = 9 };
    std::optional<Order> Compare(const OzrData& right) const; // none: the kinds cannot be compared
    bool IsEqual(const OzrData& right) const;
    bool IsNotEqual(const OzrData& right) const;
    bool IsLess(const OzrData& right) const;
    bool IsLessOrEqual(const OzrData& right) const;
    bool IsGreater(const OzrData& right) const;
    bool IsGreaterOrEqual(const OzrData& right) const;

    void SetDateFromText(const OzrLocale* locale, std::string_view text);
    void SetDate(int year, int month, int day, int hour, int minute, int second);
    void SetNow();
    int GetYear(const OzrLocale* locale) const;
    int GetMonth(const OzrLocale* locale) const;
    int GetDay(const OzrLocale* locale) const;
    int GetDayOfWeek(const OzrLocale* locale) const;
    int GetHours(const OzrLocale* locale) const;
    int GetMinutes(const OzrLocale* locale) const;
    int GetSeconds(const OzrLocale* locale) const;

    // The text of every kind: plain, or through a picture. `decimals` serves "*", `show` = 0 hides "N"
    // pictures.
    using Picture = std::optional<std::string_view>;
    std::string Format(const OzrLocale* locale, Picture picture, int decimals = -1, int show = -1) const;
    std::string GetText() const;
    std::string FormatNumber(const OzrLocale* locale, Picture picture, int decimals, int show,
                             bool negativeZero = false) const;
    std::string FormatNumberForEdit(const OzrLocale* locale, Picture picture, int decimals, int show,
                                    bool negativeZero = false) const;
    std::string FormatFixed(Picture picture, int decimals, int show) const;
    std::string FormatDate(const OzrLocale* locale, Picture picture) const;
    std::string FormatString(Picture picture, int show) const;

private:
    struct Box;
    union Payload {
        int32_t integer;
        double number;
        int64_t fixed;
        void* pointer;
        OzrText* text;
        OzrBytecode* code;
        Box* box;
        OzrNode* node;
    };

    void CopyBits(const OzrData& other) { std::memcpy(static_cast<void*>(this), &other, sizeof(OzrData)); }
    void Forget() {
        type_ = OzrDataType::Undefined;
        isCounted_ = false;
        payload_.fixed = 0;
    }
    void AddCount() const {
        if (isCounted_) AddCountedPayload();
    }
    void DropCount() {
        if (isCounted_) ReleaseCountedPayload();
    }
    void AddCountedPayload() const;
    void ReleaseCountedPayload();
    void SetPlain(OzrDataType type, int32_t value) {
        DropCount();
        payload_.fixed = 0;
        payload_.integer = value;
        type_ = type;
        isCounted_ = false;
    }

    OzrDataType type_ = OzrDataType::Undefined;
    ReferenceKind kind_ = ReferenceKind::Unresolved;
    bool isCounted_ = false; // the payload is a counted thing: text, code, box or node
    int32_t index_ = 0;
    Payload payload_;
};

static_assert(sizeof(OzrData) == 16);
