// The tagged value of the script engine: 16 bytes, plain for scalars, counted for texts, code and references.
#pragma once

#include "engine/core/object/ozr_node.h"
#include "engine/core/value/ozr_bytecode.h"
#include "engine/core/value/ozr_text.h"

#include <bit>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

class OzrClassDescriptor;
struct OzrLocale;
struct OzrConstantEntry;
class OzrPackageDescriptor;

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
    Member = 23, // of a folded object; only what look-ups answer, never a value
};

class OzrData {
public:
    OzrData() noexcept { Forget(); }
    OzrData(const OzrData& other) noexcept { CopyBits(other), AddCount(); }
    OzrData(OzrData&& other) noexcept {
        CopyBits(other);
        other.Forget();
    }
    // Both take hold of the new content before they let go of the old one: the other value may live inside
    // what this one holds.
    OzrData& operator=(const OzrData& other) noexcept {
        OzrData copy(other);
        Swap(copy);
        return *this;
    }
    OzrData& operator=(OzrData&& other) noexcept {
        OzrData taken(std::move(other));
        Swap(taken);
        return *this;
    }
    ~OzrData() { DropCount(); }

    static OzrData OfInteger(int32_t value) {
        OzrData result;
        result.SetInteger(value);
        return result;
    }
    static OzrData OfText(std::string_view text) {
        OzrData result;
        result.SetString(text);
        return result;
    }
    static OzrData OfReference(OzrNode* node, ReferenceKind kind = ReferenceKind::Object, int32_t index = 0) {
        OzrData result;
        result.SetReference(node, kind, index);
        return result;
    }
    // Takes over the handle's count.
    template <class Node>
    static OzrData OfReference(NodeRef<Node>&& node) {
        OzrData result;
        const bool isCounted = node.get() != nullptr;
        result.SetPayload(HeadOf(OzrDataType::Reference, isCounted, ReferenceKind::Object)).node =
            node.Detach();
        return result;
    }

    OzrDataType Type() const { return static_cast<OzrDataType>(head_ & 0xFF); }
    bool IsPlain() const { return Type() <= OzrDataType::Fixed; } // needs no resolving
    bool IsNumber() const { return Type() == OzrDataType::Integer || Type() == OzrDataType::Number; }
    bool IsNull() const { return Type() == OzrDataType::Null; }
    bool IsUndefined() const { return Type() == OzrDataType::Undefined; }
    bool IsReference() const { return Type() == OzrDataType::Reference; }
    bool IsReference(ReferenceKind kind) const { return IsReference() && Kind() == kind; }

    // Nothing has to be let go of when another value takes its place, as Put does it.
    bool IsCounted() const { return head_ & CountedBit; }
    void PutInteger(int32_t value) {
        head_ = HeadOf(OzrDataType::Integer, false);
        payload_.fixed = static_cast<uint32_t>(value); // the integer lies in the low half
    }
    void Put(const OzrData& plain) { CopyBits(plain); } // which counts nothing either
    void PutNumber(double value); // an integer when it is one of 32 bits; not-a-number gives 0
    void PutNumberOf(const OzrData& number) {
        number.Type() == OzrDataType::Integer ? PutInteger(number.Integer()) : PutNumber(number.Number());
    }
    bool HasSameNumber(const OzrData& number) const { // both are numbers
        if (AreIntegers(number)) return Integer() == number.Integer();
        return ToDouble() == number.ToDouble();
    }

    // Texts and code: what a stream writes byte by byte.
    bool HasByteContent() const {
        return (Type() >= OzrDataType::String && Type() <= OzrDataType::Bytecode) ||
               Type() == OzrDataType::ByteString;
    }

    // What the value holds; each is meant for values of its own type only.
    int32_t Integer() const { return payload_.integer; } // boolean, integer, operator
    double Number() const { return payload_.number; }    // number, date
    int64_t Fixed() const { return payload_.fixed; }
    void* Pointer() const { return payload_.pointer; }
    std::string_view Text() const {
        return payload_.text ? payload_.text->View(TextSize()) : std::string_view();
    }
    // The same bytes at the same place, as copies have them. Equal texts may lie apart.
    bool SharesText(const OzrData& other) const {
        return payload_.text == other.payload_.text && TextSize() == other.TextSize();
    }
    bool IsAsciiText() const { // as long in bytes as in characters
        return Type() == OzrDataType::String && (!payload_.text || payload_.text->IsAscii(TextSize()));
    }
    OzrBytecode* Code() const { return payload_.code; }
    ReferenceKind Kind() const { return static_cast<ReferenceKind>(head_ >> 8 & 0xFF); }
    int32_t Index() const { return static_cast<int32_t>(head_ >> 32); }
    OzrNode* Node() const { return payload_.node; }
    // Of a reference to a class or its static method, and to a package; null for others.
    const OzrClassDescriptor* Class() const {
        const bool isClass = Kind() == ReferenceKind::StaticMethod || IsDescriptor(ClassMark);
        return isClass ? static_cast<const OzrClassDescriptor*>(payload_.pointer) : nullptr;
    }
    const OzrPackageDescriptor* Package() const {
        return IsDescriptor(PackageMark) ? static_cast<const OzrPackageDescriptor*>(payload_.pointer)
                                         : nullptr;
    }

    void SetUndefined() { SetPlain(OzrDataType::Undefined, 0); }
    void SetNull() { SetPlain(OzrDataType::Null, 0); }
    void SetInteger(int32_t value) { SetPlain(OzrDataType::Integer, value); }
    void SetBoolean(bool value) { SetPlain(OzrDataType::Boolean, value); }
    void SetOperator(int32_t code) { SetPlain(OzrDataType::Operator, code); }
    void SetNumber(double value);                                                    // as PutNumber
    void SetDouble(double value) { SetPayload(OzrDataType::Number).number = value; } // a number as it is
    void SetDateSerial(double serial);
    void SetFixed(int64_t value) { SetPayload(OzrDataType::Fixed).fixed = value; }
    void SetString(std::string_view text);
    void SetTextTyped(std::string_view text, OzrDataType type); // string, object, byte string
    void SetBytecode(std::string code);
    void SetPointer(void* pointer);
    void SetReference(OzrNode* node, ReferenceKind kind = ReferenceKind::Object, int32_t index = 0) {
        const bool isCounted = node && kind >= ReferenceKind::Property && kind <= ReferenceKind::Object;
        if (isCounted) node->AddRef();
        SetPayload(HeadOf(OzrDataType::Reference, isCounted, kind, index)).node = node;
    }
    void SetVariable(int32_t index) {
        SetPayload(HeadOf(OzrDataType::Reference, false, ReferenceKind::Variable, index)).node = nullptr;
    }
    void SetClass(const OzrClassDescriptor* descriptor) {
        SetDescriptor(descriptor, ReferenceKind::Descriptor, ClassMark);
    }
    void SetPackage(const OzrPackageDescriptor* descriptor) {
        SetDescriptor(descriptor, ReferenceKind::Descriptor, PackageMark);
    }
    void SetStaticMethod(const OzrClassDescriptor* owner, int32_t id) {
        SetDescriptor(owner, ReferenceKind::StaticMethod, id);
    }

    // Handles: copies share the box; it goes with its last holder.
    void SetHandle(const OzrData* target = nullptr); // a new box holding a copy, or null
    OzrData& HandleTarget() const;
    void SetHandleTargetValue(const OzrData* source); // null: sets the target to null
    void DeleteHandleTarget();                        // gives up the shared box for one of its own

    void ResetToTypeDefault();

    // For a text that stands in code: copies of it cost nothing from now on.
    void KeepText();

    // Appends to a string, mostly in place.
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
    bool FitsInteger() const; // in 32 bits, with or without a sign; else ToInteger loses the upper ones
    double ToDouble() const;
    int64_t ToFixed() const;
    double ToDateValue(const OzrLocale* locale) const;

    // Integers, by far the most frequent operands, are dealt with in place.
    OzrData Add(const OzrData& right) const {
        return AreIntegers(right) ? OfWhole(int64_t(Integer()) + right.Integer()) : AddOther(right);
    }
    OzrData Subtract(const OzrData& right) const {
        return AreIntegers(right) ? OfWhole(int64_t(Integer()) - right.Integer()) : SubtractOther(right);
    }
    OzrData Multiply(const OzrData& right) const {
        return AreIntegers(right) ? OfWhole(int64_t(Integer()) * right.Integer()) : MultiplyOther(right);
    }
    OzrData Divide(const OzrData& right) const;
    OzrData Modulo(const OzrData& right) const;
    OzrData Negate() const;
    OzrData Concat(std::string_view text) const;

    enum class Order : int8_t { Less = -1, Equal = 0, Greater = 1, Unequal = 9 };
    std::optional<Order> Compare(const OzrData& right) const { // none: the types cannot be compared
        if (!AreIntegers(right)) return CompareOther(right);
        const int32_t a = Integer(), b = right.Integer();
        return a < b ? Order::Less : a > b ? Order::Greater : Order::Equal;
    }
    bool IsEqual(const OzrData& right) const {
        return AreTexts(right) ? HasSameText(right) : Compare(right) == Order::Equal;
    }
    bool IsNotEqual(const OzrData& right) const {
        if (AreTexts(right)) return !HasSameText(right);
        return Compare(right).value_or(Order::Equal) != Order::Equal;
    }
    bool IsLess(const OzrData& right) const { return Compare(right) == Order::Less; }
    bool IsLessOrEqual(const OzrData& right) const {
        return Compare(right).value_or(Order::Greater) <= Order::Equal;
    }
    bool IsGreater(const OzrData& right) const { return Compare(right) == Order::Greater; }
    bool IsGreaterOrEqual(const OzrData& right) const {
        const auto order = Compare(right);
        return order == Order::Equal || order == Order::Greater;
    }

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
    enum : int32_t { ClassMark, PackageMark }; // what a reference to a descriptor leads to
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

    // The head of a value holds its type, the kind of a reference, whether the payload is counted (code, a
    // box, a node or a text; those of one byte, and most that stand in code, lie ready, so that copies cost
    // nothing), and the index of a reference or the length of a text. It is one word, since a processor that
    // reads across several writes waits until they have all arrived.
    static constexpr uint64_t CountedBit = 1 << 16;
    static constexpr uint64_t HeadOf(OzrDataType type, bool isCounted,
                                     ReferenceKind kind = ReferenceKind::Unresolved, int32_t index = 0) {
        return uint64_t(type) | uint64_t(kind) << 8 | (isCounted ? CountedBit : 0) |
               uint64_t(static_cast<uint32_t>(index)) << 32;
    }
    void CopyBits(const OzrData& other) {
        head_ = other.head_;
        payload_ = other.payload_;
    }
    void Forget() {
        head_ = HeadOf(OzrDataType::Undefined, false);
        payload_.fixed = 0;
    }
    void AddCount() const {
        if (IsCounted()) AddCountedPayload();
    }
    void DropCount() {
        if (IsCounted()) ReleaseCountedPayload();
    }
    void AddCountedPayload() const;
    void ReleaseCountedPayload();
    void Swap(OzrData& other) {
        std::swap(head_, other.head_);
        std::swap(payload_, other.payload_);
    }
    // Lets go of the old content, and hands out the payload of the new type to be written.
    Payload& SetPayload(uint64_t head) {
        if (IsCounted()) OzrData old(std::move(*this));
        head_ = head;
        return payload_;
    }
    Payload& SetPayload(OzrDataType type, bool isCounted = false) {
        return SetPayload(HeadOf(type, isCounted));
    }
    size_t TextSize() const { return head_ >> 32; }
    static constexpr uint64_t HeadOfText(OzrDataType type, size_t size) {
        return HeadOf(type, size > 1, ReferenceKind::Unresolved, static_cast<int32_t>(size));
    }
    void SetPlain(OzrDataType type, int32_t value) {
        SetPayload(type).fixed = static_cast<uint32_t>(value); // the integer lies in the low half
    }
    bool IsDescriptor(int32_t mark) const {
        return IsReference(ReferenceKind::Descriptor) && Index() == mark;
    }
    void SetDescriptor(const void* descriptor, ReferenceKind kind, int32_t index);
    bool AreIntegers(const OzrData& right) const {
        return Type() == OzrDataType::Integer && right.Type() == OzrDataType::Integer;
    }
    bool AreTexts(const OzrData& right) const {
        return Type() == OzrDataType::String && right.Type() == OzrDataType::String;
    }
    // Of the texts that are not counted, each is there but once.
    bool HasSameText(const OzrData& right) const {
        return SharesText(right) || ((IsCounted() || right.IsCounted()) && Text() == right.Text());
    }
    static OzrData OfWhole(int64_t value) {
        OzrData result;
        if (value == static_cast<int32_t>(value))
            result.SetInteger(static_cast<int32_t>(value));
        else
            result.SetDouble(static_cast<double>(value));
        return result;
    }
    static OzrData Joined(const OzrData& left, const OzrData& right);
    OzrData AddOther(const OzrData& right) const;
    OzrData SubtractOther(const OzrData& right) const;
    OzrData MultiplyOther(const OzrData& right) const;
    std::optional<Order> CompareOther(const OzrData& right) const;

    const OzrData& Resolved() const { // what a handle leads to, else the value itself
        return Type() == OzrDataType::Handle ? HandleTarget().Resolved() : *this;
    }

    uint64_t head_;
    Payload payload_;
};

static_assert(sizeof(OzrData) == 16);

inline void OzrData::PutNumber(double value) {
    // Whole numbers of 32 bits leave the last 22 bits empty. So does not-a-number: one test finds most
    // fractions.
    constexpr uint64_t lastBits = (1 << 22) - 1;
    if ((std::bit_cast<uint64_t>(value) & lastBits) == 0) {
        const bool isInRange = value >= INT32_MIN && value <= INT32_MAX;
        const int32_t integer = isInRange ? static_cast<int32_t>(value) : 0;
        if (integer == value || value != value) return PutInteger(integer);
    }
    head_ = HeadOf(OzrDataType::Number, false);
    payload_.number = value;
}

inline void OzrData::SetNumber(double value) {
    if (IsCounted()) OzrData old(std::move(*this));
    PutNumber(value);
}

// Of the decimal numbers, not of the binary ones, which lie beside them: 0.3 - 0.1 is 0.2.
double DecimalDifference(double left, double right);
