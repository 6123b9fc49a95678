#include "engine/classes/strings/ozr_string_object.h"

#include "engine/classes/documents/table_of_texts.h"
#include "engine/classes/errors/func_errors.h"
#include "engine/classes/member_rows.h"
#include "engine/classes/strings/text_units.h"
#include "engine/text/ignore_case.h"
#include "engine/text/narrow_find.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/codepage.h"

namespace {

enum : int {
    LengthProperty = 71,

    FromCharCode = 131,
    ToString,
    ValueOf,
    CharAt,
    CharCodeAt,
    Concat,
    IndexOf,
    LastIndexOf,
    LocaleCompare,
    Replace = 141,
    Slice = 143,
    Split,
    Substring,
    ToLowerCase,
    ToLocaleLowerCase,
    ToUpperCase,
    ToLocaleUpperCase,
    EqualsIgnoringCase,
    Trim = 152,
};

// What the methods answer once their arguments are read.

bool ReadCharacter(const TextUnits& text, int at, bool wantsCode, OzrData& result) {
    if (at < 0 || at >= text.Length()) return false;
    if (wantsCode)
        result.SetInteger(text.CodeAt(at));
    else
        text.CopyPart(at, at + 1, result);
    return true;
}

// The place to start from may be left out.
void Find(const TextUnits& text, const TextUnits& sought, std::span<const OzrData> from, bool fromEnd,
          OzrData& result) {
    const int start = !from.empty() ? std::max(from[0].Integer(), 0) : fromEnd ? text.Length() : 0;
    result.SetInteger(fromEnd ? text.FindLast(sought, start) : text.FindFirst(sought, start));
}

// slice counts negative positions from the end, substring puts its two in order.
void TakePart(const TextUnits& text, std::span<const OzrData> positions, bool countsFromEnd,
              OzrData& result) {
    int start = positions[0].Integer();
    int end = positions.size() > 1 ? positions[1].Integer() : text.Length();
    if (countsFromEnd) {
        if (start < 0) start += text.Length();
        if (end < 0) end += text.Length();
    } else if (end < start) {
        std::swap(start, end);
    }
    text.CopyPart(std::max(start, 0), end, result);
}

void CompareTexts(const OzrData& text, const OzrData& other, OzrData& result) {
    const int order = text.Text().compare(other.Text());
    result.SetInteger((order > 0) - (order < 0));
}

void CompareIgnoringCase(const OzrData& text, const OzrData& other, OzrData& result) {
    result.AssignBool(EqualsIgnoreCase(text.Text(), other.Text()));
}

using CaseChange = char (*)(char letter);

char LowerLetter(char letter) {
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 'a' - 'A') : letter;
}
char UpperLetter(char letter) {
    return letter >= 'a' && letter <= 'z' ? static_cast<char>(letter + 'A' - 'a') : letter;
}

template <CaseChange change>
std::string WithLetters(std::string_view original) {
    std::string text(original);
    char* const letters = text.data();
    for (size_t at = 0; at < original.size();) {
        const size_t length = plat::CharLength(original, at);
        if (length == 1) letters[at] = change(letters[at]);
        at += length;
    }
    return text;
}

std::string WithReplacement(std::string_view text, std::string_view sought, std::string_view replacement) {
    std::string replaced;
    size_t begin = 0;
    for (size_t at; !sought.empty() && (at = FindInScriptText(text, sought, begin)) != text.npos;
         begin = at + sought.size())
        replaced.append(text.substr(begin, at - begin)).append(replacement);
    return replaced.append(text.substr(begin));
}

// The same for plain texts, as far as all characters are ASCII and no argument needs to be read.

bool AreWhole(std::span<const OzrData> values) {
    return std::all_of(values.begin(), values.end(),
                       [](const OzrData& value) { return value.Type() == OzrDataType::Integer; });
}

bool LengthOfValue(IOzrContext&, const OzrData& value, std::span<const OzrData>, OzrData& result) {
    if (!value.IsAsciiText()) return false;
    result.SetInteger(TextUnits(value.Text()).Length());
    return true;
}

template <bool wantsCode>
bool ReadCharacterOfValue(IOzrContext&, const OzrData& value, std::span<const OzrData> position,
                          OzrData& result) {
    return value.IsAsciiText() && AreWhole(position) &&
           ReadCharacter(TextUnits(value.Text()), position[0].Integer(), wantsCode, result);
}

template <bool fromEnd>
bool FindInValue(IOzrContext&, const OzrData& value, std::span<const OzrData> arguments, OzrData& result) {
    const std::span<const OzrData> from = arguments.subspan(1);
    if (!value.IsAsciiText() || !arguments[0].IsAsciiText() || !AreWhole(from)) return false;
    Find(TextUnits(value.Text()), TextUnits(arguments[0].Text()), from, fromEnd, result);
    return true;
}

template <bool countsFromEnd>
bool TakePartOfValue(IOzrContext&, const OzrData& value, std::span<const OzrData> positions,
                     OzrData& result) {
    if (!value.IsAsciiText() || !AreWhole(positions)) return false;
    TakePart(TextUnits(value.Text()), positions, countsFromEnd, result);
    return true;
}

template <void (*compare)(const OzrData& text, const OzrData& other, OzrData& result)>
bool CompareValue(IOzrContext&, const OzrData& value, std::span<const OzrData> other, OzrData& result) {
    if (other[0].Type() != OzrDataType::String) return false;
    compare(value, other[0], result);
    return true;
}

bool AreTexts(std::span<const OzrData> values) {
    return std::all_of(values.begin(), values.end(),
                       [](const OzrData& value) { return value.Type() == OzrDataType::String; });
}

bool AppendToValue(IOzrContext&, const OzrData& value, std::span<const OzrData> texts, OzrData& result) {
    if (!AreTexts(texts)) return false;
    OzrData joined = value;
    for (const OzrData& text : texts) joined.AppendText(text.Text());
    result = std::move(joined);
    return true;
}

bool ReplaceInValue(IOzrContext&, const OzrData& value, std::span<const OzrData> texts, OzrData& result) {
    if (!AreTexts(texts)) return false;
    result.SetString(WithReplacement(value.Text(), texts[0].Text(), texts[1].Text()));
    return true;
}

template <CaseChange change>
bool ChangeCaseOfValue(IOzrContext&, const OzrData& value, std::span<const OzrData>, OzrData& result) {
    result.SetString(WithLetters<change>(value.Text()));
    return true;
}

constexpr OzrPropertyEntry properties[] = {
    {.name = "Value", .id = PropertyId::Value, .type = OzrDataType::String},
    {.name = "length",
     .id = LengthProperty,
     .type = OzrDataType::Integer,
     .flags = PropertyFlag::Readable,
     .readValue = LengthOfValue},
    useChange,
};

constexpr OzrMethodEntry methods[] = {
    Reads("toString", ToString, "String", 0, "", CopyValue),
    Reads("valueOf", ValueOf, "String", 0, "", CopyValue),
    Reads("charAt", CharAt, "String", 1, "position", ReadCharacterOfValue<false>),
    Reads("charCodeAt", CharCodeAt, "integer", 1, "position", ReadCharacterOfValue<true>),
    Acts("concat", Concat, "String", {0, anyNumber}, "text", AppendToValue),
    Reads("indexOf", IndexOf, "integer", {1, 2}, "text, from", FindInValue<false>),
    Reads("lastIndexOf", LastIndexOf, "integer", {1, 2}, "text, from", FindInValue<true>),
    Reads("localeCompare", LocaleCompare, "integer", 1, "text", CompareValue<CompareTexts>),
    Acts("replace", Replace, "String", 2, "text, replacement", ReplaceInValue),
    Reads("slice", Slice, "String", {1, 2}, "start, end", TakePartOfValue<true>),
    Reads("split", Split, "String[]", {0, 2}, "separator, limit"),
    Reads("substring", Substring, "String", 2, "start, end", TakePartOfValue<false>),
    Acts("toLowerCase", ToLowerCase, "String", 0, "", ChangeCaseOfValue<LowerLetter>),
    Acts("toLocaleLowerCase", ToLocaleLowerCase, "String", 0, "", ChangeCaseOfValue<LowerLetter>),
    Acts("toUpperCase", ToUpperCase, "String", 0, "", ChangeCaseOfValue<UpperLetter>),
    Acts("toLocaleUpperCase", ToLocaleUpperCase, "String", 0, "", ChangeCaseOfValue<UpperLetter>),
    Reads("equalsIgnoreCase", EqualsIgnoringCase, "integer", 1, "text", CompareValue<CompareIgnoringCase>),
    Acts("trim", Trim, "String", {0, 2}, "from, to"),
};

constexpr OzrMethodEntry staticMethods[] = {
    Acts("fromCharCode", FromCharCode, "String", {0, anyNumber}, "code"),
};

} // namespace

bool OzrStringObject::Initialize(std::span<OzrData> arguments) {
    return arguments.empty() || (Join(arguments) && SetProperty(PropertyId::Value, arguments[0], false));
}

bool OzrStringObject::ReadProperty(int id, OzrData& value) {
    if (id == LengthProperty) value.SetInteger(Text().Length());
    return true;
}

// The length changes with the value, and nobody else tells so.
bool OzrStringObject::OnBindingDependency(OzrTrigger& binding, int property) {
    return property != LengthProperty || binding.AddDependency(*this, PropertyId::Value);
}

bool OzrStringObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id) {
    case FromCharCode: return MakeFromCodes(arguments, result);
    case ToString:
    case ValueOf: result = Value(); return true;
    case CharAt:
    case CharCodeAt:
        return Context().ToInteger(arguments[0]) &&
               (ReadCharacter(Text(), arguments[0].Integer(), id == CharCodeAt, result) || RefuseRange());
    case Concat: return Append(arguments, result);
    case IndexOf:
    case LastIndexOf: return Find(arguments, id == LastIndexOf, result);
    case LocaleCompare:
        return Context().ToString(arguments[0]) && (CompareTexts(Value(), arguments[0], result), true);
    case Replace: return ReplaceAll(arguments, result);
    case Slice:
    case Substring: return TakePart(arguments, id == Slice, result);
    case Split: return SplitAt(arguments, result);
    case ToLowerCase:
    case ToLocaleLowerCase: return ChangeCase<LowerLetter>(result);
    case ToUpperCase:
    case ToLocaleUpperCase: return ChangeCase<UpperLetter>(result);
    case EqualsIgnoringCase:
        return Context().ToString(arguments[0]) && (CompareIgnoringCase(Value(), arguments[0], result), true);
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

const OzrData& OzrStringObject::Value() {
    return OzrObject::GetPropertyEntry(PropertyId::Value)->value;
}

TextUnits OzrStringObject::Text() {
    return {Value(), Context().Classes().HasCharacterMode(), wide_};
}

TextUnits OzrStringObject::Text(const OzrData& text, WideText& wide) {
    return {text, Context().Classes().HasCharacterMode(), wide};
}

bool OzrStringObject::Store(std::string_view text, OzrData& result) {
    result.SetString(text);
    return SetProperty(PropertyId::Value, result, false);
}

// All texts become the first one's end.
bool OzrStringObject::Join(std::span<OzrData> texts) {
    for (OzrData& text : texts) {
        if (!Context().ToString(text)) return false;
        if (&text != texts.data()) texts[0].AppendText(text.Text());
    }
    return true;
}

bool OzrStringObject::MakeFromCodes(std::span<OzrData> codes, OzrData& result) {
    std::string text;
    for (OzrData& code : codes) {
        if (!Context().ToInteger(code)) return false;
        const auto character = static_cast<uint16_t>(code.Integer());
        if (character >= 0x100) text += static_cast<char>(character >> 8);
        text += static_cast<char>(character);
    }
    result.SetString(text.substr(0, text.find('\0')));
    return true;
}

bool OzrStringObject::RefuseRange() {
    Context().Errors().SetError("Func", FuncErrors::WrongValue);
    return false;
}

bool OzrStringObject::Append(std::span<OzrData> texts, OzrData& result) {
    result = Value();
    for (OzrData& text : texts) {
        if (!Context().ToString(text)) return false;
        result.AppendText(text.Text());
    }
    return SetProperty(PropertyId::Value, result, false);
}

bool OzrStringObject::Find(std::span<OzrData> arguments, bool fromEnd, OzrData& result) {
    if (!Context().ToString(arguments[0])) return false;
    if (arguments.size() > 1 && !Context().ToInteger(arguments[1])) return false;
    WideText wide;
    ::Find(Text(), Text(arguments[0], wide), arguments.subspan(1), fromEnd, result);
    return true;
}

bool OzrStringObject::TakePart(std::span<OzrData> positions, bool countsFromEnd, OzrData& result) {
    for (OzrData& position : positions)
        if (!Context().ToInteger(position)) return false;
    ::TakePart(Text(), positions, countsFromEnd, result);
    return true;
}

bool OzrStringObject::ReplaceAll(std::span<OzrData> arguments, OzrData& result) {
    if (!Context().ToString(arguments[0]) || !Context().ToString(arguments[1])) return false;
    return Store(WithReplacement(Value().Text(), arguments[0].Text(), arguments[1].Text()), result);
}

template <CaseChange change>
bool OzrStringObject::ChangeCase(OzrData& result) {
    return Store(WithLetters<change>(Value().Text()), result);
}

bool OzrStringObject::SplitAt(std::span<OzrData> arguments, OzrData& result) {
    if (!arguments.empty() && !Context().ToString(arguments[0])) return false;
    if (arguments.size() > 1 && !Context().ToInteger(arguments[1])) return false;
    const std::string_view separator = arguments.empty() ? std::string_view() : arguments[0].Text();
    const int limit = arguments.size() > 1 ? arguments[1].Integer() : -1;
    const std::string_view text = Value().Text();
    const auto pieces = SplitText(text.substr(0, text.find('\0')), separator, limit);
    return MakeArrayOfTexts(Context(), pieces, result);
}

// At most so many pieces, what follows is left out; -1: all.
std::vector<std::string_view> OzrStringObject::SplitText(std::string_view text, std::string_view separator,
                                                         int limit) {
    if (separator.empty()) return {text};
    std::vector<std::string_view> pieces;
    const auto isFull = [&] { return limit != -1 && static_cast<int>(pieces.size()) >= limit; };
    size_t begin = 0;
    for (size_t at; !isFull() && (at = FindInScriptText(text, separator, begin)) != text.npos;
         begin = at + separator.size())
        pieces.push_back(text.substr(begin, at - begin));
    if (!isFull()) pieces.push_back(text.substr(begin));
    return pieces;
}

const OzrClassEntry stringClass{
    .name = "String",
    .valueType = OzrDataType::String,
    .flags = {.attachable = true, .arrayedChildren = true, .plainValue = true},
    .baseClass = "NetObject",
    .factory = MakeObject<OzrStringObject>,
    .number = 0,
    .properties = properties,
    .methods = methods,
    .events = changeEvents,
    .staticMethods = staticMethods,
};
