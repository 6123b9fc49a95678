#include "engine/debug/shown_values.h"

#include "engine/text/ignore_case.h"
#include "engine/text/text_encoding.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/codepage.h"

namespace {

constexpr size_t longestValue = 1024, shownBytes = 16;

constexpr std::pair<int, const char*> commonMembers[] = {
    {PropertyId::Name, "name"},       {PropertyId::Length, "length"},     {PropertyId::Index, "index"},
    {PropertyId::ClassName, "class"}, {PropertyId::DataType, "DataType"}, {52, "IsArray"}};

std::u16string Cut(std::u16string text) {
    if (text.size() <= longestValue) return text;
    const bool splitsPair = (text[longestValue] & 0xFC00) == 0xDC00;
    return text.substr(0, longestValue - splitsPair);
}

std::u16string InParentheses(std::string_view text) {
    return u'(' + plat::FromNarrow(text) + u')';
}

std::u16string NotAvailable(OzrObject& object) {
    return InParentheses(object.Context().Messages().Format("DEBUG", 9005));
}

// Some classes compute their slots, and may fail.
std::optional<OzrData> SlotValue(OzrObject& object, int id) {
    try {
        const auto text = id == PropertyId::Value ? object.BeginningOfValue(2 * longestValue) : std::nullopt;
        if (text) return OzrData::OfText(*text);
        const OzrPropertySlot* slot = object.GetPropertyEntry(id);
        return slot ? std::optional(slot->value) : std::nullopt;
    } catch (const std::exception&) {
        return {};
    }
}

std::u16string TextOf(const OzrData& value) {
    if (!value.HasByteContent()) return plat::FromNarrow(value.GetText());
    return Cut(plat::FromNarrow(value.Type() == OzrDataType::String ? value.Text().substr(0, 2 * longestValue)
                                                                    : value.GetText()));
}

bool IsBody(const OzrObject& object, int id) {
    return id == PropertyId::Value && object.IsKindOfClassName("httpResponse");
}

bool IsBytes(const OzrObject& object, int id) {
    return id == PropertyId::Value && object.IsKindOfClassName("ByteArray");
}

std::string ContentTypeOf(OzrObject& response) {
    const OzrMethodEntry* getHeader = response.Class().FindMethod("getHeader");
    OzrData name = OzrData::OfText("Content-Type"), type;
    return getHeader && response.CallMethod(getHeader->id, {&name, 1}, type) ? type.GetText() : "";
}

std::u16string BodyText(OzrObject& response, std::string_view body) {
    constexpr int utf16 = 1200;
    const std::string type = ContentTypeOf(response);
    if (!type.starts_with("text/")) return InParentheses(type);
    if (body.empty()) return NotAvailable(response);
    std::string_view head = body.substr(0, longestValue);
    switch (DetectTextEncoding(body)) {
    case encodingPlain:
    case encodingSjis: return plat::FromNarrow(head);
    case encodingUtf16:
        return Cut(plat::FromCodePage(body.substr(0, 2 * longestValue + 2), utf16).value_or(u""));
    case encodingUtf8:
        while (!head.empty() && head.size() < body.size() && (body[head.size()] & 0xC0) == 0x80)
            head.remove_suffix(1);
        return plat::WideFromUtf8(head);
    default: return u"(Unsupported text encoding)";
    }
}

std::u16string BytesText(std::string_view bytes) {
    constexpr std::u16string_view digits = u"0123456789abcdef";
    if (bytes.empty()) return u"(null)";
    std::u16string text;
    for (const char each : bytes.substr(0, shownBytes)) {
        const auto byte = static_cast<unsigned char>(each);
        text.append(text.empty() ? u"" : u" ").append({digits[byte >> 4], digits[byte & 15]});
    }
    return bytes.size() > shownBytes ? text + u"..." : text;
}

const char* ConstantName(const OzrPropertyEntry& property, const OzrData& value) {
    if (!value.IsNumber() && value.Type() != OzrDataType::Boolean) return nullptr;
    for (const OzrConstantEntry& constant : property.constants) {
        const bool isWhole = constant.type == OzrDataType::Integer || constant.type == OzrDataType::Boolean;
        const bool isNumeric = isWhole || constant.type == OzrDataType::Number;
        const bool isOnlyDefault = std::isdigit(static_cast<unsigned char>(*constant.name));
        if (isNumeric && !isOnlyDefault && value.ToDouble() == (isWhole ? constant.integer : constant.number))
            return constant.name;
    }
    return nullptr;
}

std::u16string PropertyText(OzrObject& object, const OzrPropertyEntry& property) {
    if (property.type == OzrDataType::Reference) return u"object reference";
    const std::optional<OzrData> value = SlotValue(object, property.id);
    if (!value) return NotAvailable(object);
    const std::string_view bytes = value->HasByteContent() ? value->Text() : "";
    if (IsBody(object, property.id)) return BodyText(object, bytes);
    if (IsBytes(object, property.id)) return BytesText(bytes);
    const char* constant = ConstantName(property, *value);
    return constant ? plat::FromNarrow(constant) : TextOf(*value);
}

std::string ClassChain(const OzrClassDescriptor& first) {
    std::string chain = first.Name();
    for (const auto* each = &first; each->origin == ClassOrigin::Script && each->base; each = each->base)
        chain += "->" + each->base->Name();
    return chain;
}

// What the object's place in an array gives it.
const char* ArrayProperty(const OzrObject& object) {
    return object.IsArray() ? "length" : object.Kind() == NodeKind::Element ? "index" : nullptr;
}

bool IsHidden(const OzrObject& object, std::string_view name) {
    const auto is = [&](const char* other) { return other && EqualsIgnoreCase(name, other); };
    const bool isLayout = is("layout") || is("layoutmargin") || is("layoutspacing");
    return name.starts_with('_') || is(ArrayProperty(object)) ||
           (isLayout && object.Class().Flags().notAsElement);
}

} // namespace

std::vector<ShownProperty> ShownProperties(OzrObject& object, bool yieldsToChildren) {
    const auto yields = [&](const char* name) { return yieldsToChildren && object.FindChild(name); };
    std::vector<ShownProperty> shown;
    if (!object.Name().empty()) shown.push_back({"name", plat::FromNarrow(object.Name())});
    shown.push_back({"className", plat::FromNarrow(ClassChain(object.Class()))});
    if (const char* name = ArrayProperty(object); name && !yields(name)) {
        OzrData number;
        OzrContext::GetIntrinsicProperty(object, object.IsArray() ? PropertyId::Length : PropertyId::Index,
                                         number);
        shown.push_back({name, TextOf(number)});
    }
    for (const OzrPropertyDefault& each : object.Class().Defaults())
        if (!IsHidden(object, each.entry->name) && !yields(each.entry->name))
            shown.push_back({each.entry->name, PropertyText(object, *each.entry)});
    return shown;
}

std::u16string ShortValue(OzrObject& object, int property) {
    if (IsBody(object, property) || IsBytes(object, property)) return u"(...)";
    const std::optional<OzrData> value = SlotValue(object, property);
    return value ? TextOf(*value) : u"";
}

std::string GetMemberName(const OzrObject& object, int id) {
    for (const auto& [number, name] : commonMembers)
        if (number == id) return name;
    const OzrPropertyEntry* property = object.Class().FindPropertyByIndex(id);
    return property ? property->name : "";
}

std::optional<int> FindMember(const OzrObject& object, std::string_view name) {
    if (const OzrPropertyEntry* property = object.Class().FindProperty(name)) return property->id;
    for (const auto& [number, known] : commonMembers)
        if (EqualsIgnoreCase(known, name)) return number;
    return {};
}

std::string AddressText(uint32_t identity) {
    char text[16];
    std::snprintf(text, sizeof text, "0x%8.8x", identity);
    return text;
}

std::string OzrObjectPath(const OzrObject& object) {
    std::string path;
    for (const OzrNode* node = &object; node; node = node->Parent()) {
        std::string token = AddressText(node->Identity()) + (node->IsArray() ? "[]" : "");
        if (node->Kind() == NodeKind::Element && node->ArrayOwner() && !node->IsDeleted()) {
            const size_t position = node->PositionInArray();
            node = node->ArrayOwner();
            token = AddressText(node->Identity()) + '[' + std::to_string(position) + ']';
        } else if (node == object.Context().Root()) {
            token = "//";
        }
        path = path.empty() ? token : token + '.' + path;
    }
    return path;
}
