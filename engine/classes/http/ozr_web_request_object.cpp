#include "engine/classes/http/ozr_web_request_object.h"

#include "engine/classes/http/http_errors.h"
#include "engine/classes/member_rows.h"
#include "engine/text/ignore_case.h"

namespace {

enum : int { SetHeader = 39, Write = 43, AddParam = 50, AddBody = 51, WriteString = 54, Timeout = 75 };

constexpr OzrPropertyEntry::Range timeoutRange{0, 28800};
constexpr OzrPropertyEntry properties[] = {
    ReadOnly("URL", PropertyId::Value, OzrDataType::String),
    {.name = "timeout", .id = Timeout, .type = OzrDataType::Integer, .range = &timeoutRange},
};

constexpr OzrMethodEntry methods[] = {
    Changes("addParam", AddParam, "void", 2, "name, value"),
    Changes("addBody", AddBody, "void", 1, "text"),
    Changes("setHeader", SetHeader, "void", 2, "name, value"),
    Changes("writeString", WriteString, "boolean", 1, "text"),
    Changes("write", Write, "boolean", 1, "data"),
};

// Where a request ends, the client says itself: a wrong end makes a server or a proxy take one for two.
bool SaysWhereItEnds(std::string_view header) {
    return EqualsIgnoreCase(header, "Content-Length") || EqualsIgnoreCase(header, "Transfer-Encoding");
}

} // namespace

const OzrClassEntry httpRequestClass{
    .name = "httpRequest",
    .flags = {.attachable = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrWebRequestObject>,
    .number = 1,
    .properties = properties,
    .methods = methods,
};

NodeRef<OzrObject> OzrWebRequestObject::Make(IOzrContext& context, std::unique_ptr<OzrHttpRequest> request,
                                             const OzrData& url) {
    auto made = NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName("httpRequest", {}));
    if (!made) return {};
    static_cast<OzrWebRequestObject&>(*made).request = std::move(request);
    made->SetProperty(PropertyId::Value, url, false);
    return made;
}

int OzrWebRequestObject::TimeLimit() {
    OzrData seconds;
    return GetProperty(Timeout, seconds) ? seconds.ToInteger() : 0;
}

bool OzrWebRequestObject::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id != SetHeader && id != AddParam && id != Write && id != AddBody && id != WriteString)
        return OzrObject::CallMethod(id, arguments, result);
    if (!request) return FailWith(*this, HttpError::NoRequest);
    for (OzrData& each : arguments)
        if (!Context().ToString(each)) return false;
    const std::string first(arguments[0].Text());
    if (arguments.size() == 1) {
        result.SetInteger(1);
        return request->AppendBody(first);
    }
    const std::string second(arguments[1].Text());
    if (id == AddParam)
        request->AddFormField(first, second);
    else if (!IsHttpToken(first) || !IsHttpFieldText(second))
        return FailWith(*this, HttpError::WrongHeader);
    else if (!SaysWhereItEnds(first))
        request->SetHeader(first, second);
    return true;
}
