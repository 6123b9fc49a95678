#include "engine/classes/http/ozr_web_response_object.h"

#include "engine/classes/documents/table_of_texts.h"
#include "engine/classes/http/http_errors.h"
#include "engine/classes/member_rows.h"

#include <algorithm>

namespace {

enum : int {
    GetHeader = 40,
    Read = 48,
    ReadLineMethod = 49,
    GetHeaderList = 52,
    ReadBinary = 57,
    Status = 71,
    Url = 73,
};

constexpr OzrPropertyEntry properties[] = {
    ReadOnly("body", PropertyId::Value, OzrDataType::String),
    ReadOnly("status", Status, OzrDataType::Integer),
    ReadOnly("URL", Url, OzrDataType::String),
};

constexpr OzrMethodEntry methods[] = {
    Reads("getHeader", GetHeader, "String", 1, "name"), Reads("getHeaderList", GetHeaderList, "Record[]"),
    Reads("readLine", ReadLineMethod, "String"),        Reads("read", Read, "String"),
    Reads("readBinary", ReadBinary, "ByteArray"),
};

} // namespace

const OzrClassEntry httpResponseClass{
    .name = "httpResponse",
    .flags = {.attachable = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrWebResponseObject>,
    .number = 2,
    .properties = properties,
    .methods = methods,
};

NodeRef<OzrObject> OzrWebResponseObject::Make(IOzrContext& context, std::unique_ptr<OzrHttpResponse> response,
                                              std::string_view name) {
    auto made = NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName("httpResponse", name));
    if (made) static_cast<OzrWebResponseObject&>(*made).response_ = std::move(response);
    return made;
}

bool OzrWebResponseObject::ReadProperty(int id, OzrData& value) {
    if (id == PropertyId::Value && response_) value.SetString(response_->body);
    if (id == Status) value.SetInteger(response_ ? response_->status : 0);
    if (id == Url) value.SetString(response_ ? response_->url.ToString() : std::string());
    return true;
}

bool OzrWebResponseObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id != GetHeader && id != Read && id != ReadLineMethod && id != GetHeaderList && id != ReadBinary)
        return OzrObject::CallMethod(id, arguments, result);
    if (!response_) return FailWith(*this, HttpError::NoResponse);
    switch (id) {
    case Read: result.SetString(response_->body); return true;
    case ReadLineMethod: ReadLine(result); return true;
    case ReadBinary: return MakeBytes(result);
    case GetHeaderList: {
        TextRows rows;
        for (const OzrUrlParam& header : response_->headers.All())
            rows.push_back({header.name.GetMultiByte(), header.value.GetMultiByte()});
        return MakeTableOfTexts(Context(), "String", {"headerName", "headerValue"}, rows, result);
    }
    default: break;
    }
    if (!Context().ToString(arguments[0])) return false;
    const std::string value = response_->GetHeader(std::string(arguments[0].Text()));
    value.empty() ? result.SetNull() : result.SetString(value);
    return true;
}

// A text ends at its first zero byte; null behind the last line. No character has a line end as its second
// byte, so texts in UTF-8 keep their lines, too.
void OzrWebResponseObject::ReadLine(OzrData& result) {
    constexpr std::string_view ends("\r\n\0", 3);
    const std::string_view body = response_->body;
    const size_t end = std::min(body.find_first_of(ends, nextLine_), body.size());
    const bool isLast = end == body.size() || body[end] == '\0';
    const std::string_view line = body.substr(nextLine_, end - nextLine_);
    isLast&& line.empty() ? result.SetNull() : result.SetString(line);
    nextLine_ = end;
    if (isLast) return;
    nextLine_ += body.substr(end, 2) == "\r\n" ? 2 : 1;
}

bool OzrWebResponseObject::MakeBytes(OzrData& result) {
    const auto bytes =
        NodeRef<OzrObject>::Adopt(Context().Objects().CreateObjectByClassName("ByteArray", {}));
    if (!bytes || !bytes->SetProperty(PropertyId::Value, OzrData::OfText(response_->body), false))
        return false;
    result.SetReference(bytes.get());
    return true;
}
