#include "engine/classes/documents/ozrjson_document.h"

#include "engine/classes/documents/document_sources.h"
#include "engine/classes/documents/json_arrays.h"
#include "engine/classes/member_rows.h"
#include "engine/core/object/ozr_object_manager.h"
#include "platform/base/text/codepage.h"

namespace {

enum : int { ParseMethod = 31, LoadMethod, SaveMethod, ToString };

enum class Error : int {
    NotParsed = 1,
    NoReader,
    NoRead,
    NoWriter,
    NoWrite,
    NoArray,
    FirstReason = 100, // only texts: what can be wrong, in the order of JsonError
};

constexpr OzrPropertyEntry properties[] = {
    {.name = "Value", .id = PropertyId::Value, .type = OzrDataType::Reference}};

constexpr OzrMethodEntry methods[] = {
    Changes("get", MethodId::Get, "void", {1, anyNumber}, "url, value"),
    Changes("parse", ParseMethod, "void", {1, anyNumber}, "text"),
    Changes("load", LoadMethod, "void", {1, anyNumber}, "source"),
    Reads("save", SaveMethod, "void", {1, anyNumber}, "target"),
    Reads("toString", ToString, "String"),
};

bool Fail(const OzrObject& document, Error error, MessageArguments arguments = {}) {
    document.Context().Errors().SetError("JSON", static_cast<int>(error), arguments);
    return false;
}

} // namespace

const OzrClassEntry jsonDocumentClass{
    .name = "JSONDocument",
    .flags = {.attachable = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrjsonDocument>,
    .properties = properties,
    .methods = methods,
};

bool OzrjsonDocument::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id) {
    case MethodId::Get: {
        const auto fetched = FetchDocument(*this, arguments);
        return fetched && Parse(fetched->Text());
    }
    case ParseMethod: return Context().ToString(arguments[0]) && Parse(arguments[0].Text());
    case LoadMethod: return Load(arguments[0]);
    case SaveMethod: return Save(arguments[0]);
    case ToString: {
        const std::optional<std::string> text = ToText();
        if (text) result.SetString(*text);
        return text.has_value();
    }
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

std::optional<JsonReadResult> OzrjsonDocument::ParseJson(std::string_view text) {
    OzrData& value = GetPropertyEntry(PropertyId::Value)->value;
    value.SetNull();
    const auto made = NodeRef<OzrObject>::Adopt(Context().Objects().CreateObjectByClassName("Array", {}));
    if (!made) return {};
    value.SetReference(made.get());
    return ReadJsonInto(static_cast<OzrArrayObject&>(*made), plat::FromNarrow(text));
}

bool OzrjsonDocument::Parse(std::string_view text) {
    const std::optional<JsonReadResult> read = ParseJson(TextOfBytes(std::string(text)));
    if (!read) return Fail(*this, Error::NoArray);
    if (read->error == JsonError::None) return true;
    const int reason = static_cast<int>(Error::FirstReason) + static_cast<int>(read->error);
    return Fail(*this, Error::NotParsed,
                {static_cast<int64_t>(read->position) + 1, Context().Messages().Format("JSON", reason)});
}

bool OzrjsonDocument::Load(const OzrData& source) {
    DocumentStream stream(Context(), source);
    if (!stream) return Fail(*this, Error::NoReader);
    const OzrMethodEntry* method = stream.FindMethod("Read", 0);
    if (!method) return Fail(*this, Error::NoRead, {stream.ClassName(), stream.Name()});
    std::optional<std::string> text;
    return stream.Read(*method, text) && Parse(text.value_or(""));
}

std::optional<std::string> OzrjsonDocument::ToText() {
    const OzrData& value = GetPropertyEntry(PropertyId::Value)->value;
    const bool isObject = value.IsReference(ReferenceKind::Object);
    auto* array = isObject ? dynamic_cast<OzrArrayObject*>(value.Node()) : nullptr;
    return array ? WriteJson(*array) : "[]";
}

bool OzrjsonDocument::Save(const OzrData& target) {
    DocumentStream stream(Context(), target);
    if (!stream) return Fail(*this, Error::NoWriter);
    const OzrMethodEntry* method = stream.FindMethod("Write", 1);
    if (!method) method = stream.FindMethod("WriteString", 1);
    if (!method) return Fail(*this, Error::NoWrite, {stream.ClassName(), stream.Name()});
    const std::optional<std::string> text = ToText();
    return text && stream.Write(*method, *text) && stream.Finish();
}

// A block that cannot be read gives null.
OzrObject* OzrjsonDocument::BuildLiteral(IOzrContext& context, const OzrLiteralTypeEntry& type,
                                         const OzrData& literal) {
    auto made = NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName(type.className, {}));
    if (!made) return nullptr;
    const auto read = static_cast<OzrjsonDocument&>(*made).ParseJson(LiteralBlock(literal).text);
    return read && read->error == JsonError::None ? made.Detach() : nullptr;
}

bool OzrjsonDocument::TakeLiteral(IOzrContext&, const OzrOperatorEntry&, OzrObject& document,
                                  const OzrData& right, OzrData&) {
    return static_cast<OzrjsonDocument&>(document).Parse(LiteralBlock(right).text);
}
