#include "engine/core/value/ozr_data.h"

#include "engine/core/value/ozr_date.h"
#include "engine/core/value/ozr_exception.h"
#include "engine/core/value/ozr_fixed.h"
#include "platform/base/text/number_text.h"

struct OzrData::Box {
    std::atomic<uint32_t> count{1};
    OzrData value;
};

void OzrData::AddCountedPayload() const {
    switch (Type()) {
    case OzrDataType::Bytecode: return payload_.code->AddRef();
    case OzrDataType::Handle: payload_.box->count.fetch_add(1, std::memory_order_relaxed); return;
    case OzrDataType::Reference: return payload_.node->AddRef();
    default: return payload_.text->AddRef();
    }
}

void OzrData::ReleaseCountedPayload() {
    switch (Type()) {
    case OzrDataType::Bytecode: return payload_.code->Release();
    case OzrDataType::Handle:
        if (payload_.box->count.fetch_sub(1, std::memory_order_acq_rel) == 1) delete payload_.box;
        return;
    case OzrDataType::Reference: return payload_.node->Release();
    default: return payload_.text->Release();
    }
}

void OzrData::SetString(std::string_view text) {
    SetTextTyped(text, OzrDataType::String);
}

void OzrData::SetTextTyped(std::string_view text, OzrDataType type) {
    // Made first: the bytes may belong to this value.
    OzrText* shared = text.empty()       ? nullptr
                      : text.size() == 1 ? OzrText::OfByte(text[0])
                                         : OzrText::Create(text);
    SetPayload(HeadOfText(type, text.size())).text = shared;
}

void OzrData::SetBytecode(std::string code) {
    auto* shared = new OzrBytecode(std::move(code));
    SetPayload(OzrDataType::Bytecode, true).code = shared;
}

void OzrData::SetPointer(void* pointer) {
    SetPayload(OzrDataType::Pointer).pointer = pointer;
}

void OzrData::SetDescriptor(const void* descriptor, ReferenceKind kind, int32_t index) {
    SetPayload(HeadOf(OzrDataType::Reference, false, kind, index)).pointer = const_cast<void*>(descriptor);
}

void OzrData::SetHandle(const OzrData* target) {
    auto* box = new Box;
    if (target)
        box->value = *target;
    else
        box->value.SetNull();
    SetPayload(OzrDataType::Handle, true).box = box;
}

OzrData& OzrData::HandleTarget() const {
    return payload_.box->value;
}

void OzrData::SetHandleTargetValue(const OzrData* source) {
    if (source)
        HandleTarget() = source->Resolved(); // never the handle itself, which would hold its own box
    else
        HandleTarget().SetNull();
}

void OzrData::DeleteHandleTarget() {
    SetHandle();
}

void OzrData::ResetToTypeDefault() {
    switch (Type()) {
    case OzrDataType::Boolean: return SetBoolean(true);
    case OzrDataType::Integer: return SetInteger(0);
    case OzrDataType::Number: return SetDouble(0);
    case OzrDataType::Date: return SetDateSerial(0);
    case OzrDataType::String: return SetString({});
    case OzrDataType::Fixed: return SetFixed(0);
    case OzrDataType::Reference: return SetReference(nullptr);
    default: return;
    }
}

void OzrData::AppendText(std::string_view more) {
    if (Type() != OzrDataType::String) {
        *this = Concat(more);
    } else if (!payload_.text) {
        SetString(more);
    } else if (!more.empty()) {
        const size_t length = TextSize(), added = more.size(); // which may be a part of the text
        payload_.text =
            IsCounted() ? OzrText::Append(payload_.text, length, more) : OzrText::Join(Text(), more);
        head_ = HeadOfText(OzrDataType::String, length + added);
    }
}

void OzrData::KeepText() {
    if (Type() != OzrDataType::String || !IsCounted()) return;
    OzrText* const kept = OzrText::Keep(Text());
    if (!kept) return;
    const uint64_t head = head_ & ~CountedBit;
    SetPayload(head).text = kept;
}

OzrData OzrData::ReadValueAt(size_t& offset) const {
    const std::string_view bytes = Type() == OzrDataType::Bytecode ? std::string_view(Code()->bytes) : Text();
    OzrData result;
    if (offset >= bytes.size()) return result;

    const auto take = [&](size_t count) {
        if (count > bytes.size() - offset) throw OzrException("damaged code", {}, 0, "OZR", 101);
        const std::string_view part = bytes.substr(offset, count);
        offset += count;
        return part;
    };
    const auto read = [&]<class Number>(Number value) {
        std::memcpy(&value, take(sizeof value).data(), sizeof value);
        return value;
    };

    const auto tag = read(int16_t());
    const auto type = static_cast<OzrDataType>(tag);
    if (tag < 0 || tag > 13) {
        result.SetOperator(tag);
        return result;
    }
    switch (type) {
    case OzrDataType::Undefined: break;
    case OzrDataType::Null: result.SetNull(); break;
    case OzrDataType::Boolean:
    case OzrDataType::Operator: result.SetPlain(type, read(int16_t())); break;
    case OzrDataType::Integer: result.SetInteger(read(int32_t())); break;
    case OzrDataType::Number: result.SetDouble(read(double())); break;
    case OzrDataType::Date: result.SetDateSerial(read(double())); break;
    case OzrDataType::String:
    case OzrDataType::Object: result.SetTextTyped(take(read(uint32_t())), type); break;
    case OzrDataType::Bytecode: result.SetBytecode(std::string(take(read(uint32_t())))); break;
    case OzrDataType::Handle:
    case OzrDataType::Reference:
        throw OzrException("damaged code", {}, 0, "OZR", 101); // addresses of another run
    default: result.SetOperator(tag);
    }
    return result;
}

bool OzrData::ToBoolean() const {
    switch (Type()) {
    case OzrDataType::Boolean:
    case OzrDataType::Integer: return Integer() != 0;
    case OzrDataType::Number:
    case OzrDataType::Date: return Number() < 0 || Number() > 0; // not-a-number is false
    case OzrDataType::String: return !Text().empty();
    case OzrDataType::Fixed: return Fixed() != 0;
    case OzrDataType::Pointer:
    case OzrDataType::Reference: return Pointer() != nullptr;
    default: return false;
    }
}

int32_t OzrData::ToInteger() const {
    switch (Type()) {
    case OzrDataType::Boolean:
    case OzrDataType::Integer: return Integer();
    case OzrDataType::Number:
    case OzrDataType::Date: return plat::ToInt32(Number());
    case OzrDataType::String: return plat::ParseInt(Text());
    case OzrDataType::Fixed: return FixedToInt(Fixed());
    default: return 0;
    }
}

bool OzrData::FitsInteger() const {
    size_t digits = 0;
    const bool isText = Type() == OzrDataType::String;
    if (isText) plat::ParseInt(Text(), &digits);
    const double number = isText ? plat::ParseDouble(Text().substr(0, digits)) : ToDouble();
    return number > INT32_MIN - 1.0 && number < UINT32_MAX + 1.0;
}

double OzrData::ToDouble() const {
    switch (Type()) {
    case OzrDataType::Integer: return Integer();
    case OzrDataType::Number:
    case OzrDataType::Date: return Number();
    case OzrDataType::String: return plat::ParseDouble(Text());
    case OzrDataType::Fixed: return FixedToDouble(Fixed());
    default: return 0;
    }
}

int64_t OzrData::ToFixed() const {
    switch (Type()) {
    case OzrDataType::Integer: return FixedFromInt(Integer());
    case OzrDataType::Number:
    case OzrDataType::Date: return FixedFromDouble(Number());
    case OzrDataType::String: return ParseFixed(Text());
    case OzrDataType::Fixed: return Fixed();
    default: return 0;
    }
}

double OzrData::ToDateValue(const OzrLocale* locale) const {
    return Type() == OzrDataType::String ? ParseDateText(locale, Text()) : ToDouble();
}

void OzrData::SetDateSerial(double serial) {
    SetPayload(OzrDataType::Date).number = MomentOf(serial);
}

void OzrData::SetDateFromText(const OzrLocale* locale, std::string_view text) {
    SetDateSerial(ParseDateText(locale, text));
}

void OzrData::SetDate(int year, int month, int day, int hour, int minute, int second) {
    SetDateSerial(MakeDateSerial(year, month, day, hour, minute, second));
}

void OzrData::SetNow() {
    SetDateSerial(CurrentDateSerial());
}

int OzrData::GetYear(const OzrLocale* locale) const {
    return SplitDateSerial(ToDateValue(locale)).year;
}
int OzrData::GetMonth(const OzrLocale* locale) const {
    return SplitDateSerial(ToDateValue(locale)).month;
}
int OzrData::GetDay(const OzrLocale* locale) const {
    return SplitDateSerial(ToDateValue(locale)).day;
}
int OzrData::GetDayOfWeek(const OzrLocale* locale) const {
    return SplitDateSerial(ToDateValue(locale)).weekday;
}
int OzrData::GetHours(const OzrLocale* locale) const {
    return SplitDateSerial(ToDateValue(locale)).hour;
}
int OzrData::GetMinutes(const OzrLocale* locale) const {
    return SplitDateSerial(ToDateValue(locale)).minute;
}
int OzrData::GetSeconds(const OzrLocale* locale) const {
    return SplitDateSerial(ToDateValue(locale)).second;
}
