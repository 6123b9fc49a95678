#include "engine/net/loader/request_failure.h"

#include "engine/core/value/ozr_errors.h"
#include "engine/text/ignore_case.h"
#include "engine/text/narrow_find.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/number_text.h"

namespace {

void Append(OzrContext& context, OzrObject& parent, const char* className, const char* name,
            const OzrData& value) {
    const auto child = NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName(className, name));
    if (!child) return;
    child->SetProperty(PropertyId::Value, value, false);
    parent.InsertBefore(*child, nullptr);
}

// Such a request comes from no line that anybody has written.
bool IsForStartScript(const OzrContext& context, const OzrUrl& url) {
    const std::string& started = context.StartedUrl();
    return context.CurrentPosition().url == started && url.ToString() == OzrUrl(started).ToString();
}

void Raise(OzrContext& context, const OzrUrl& url, const IOzrResponse& response, std::string_view method,
           int code, std::string_view message) {
    const auto exception =
        NodeRef<OzrObject>::Adopt(context.Objects().CreateExceptionObject(method, code, message));
    if (!exception) return;
    const auto appendText = [&](const char* name, std::string_view text) {
        Append(context, *exception, "String", name, OzrData::OfText(text));
    };
    appendText("RequestURL", url.ToString());
    Append(context, *exception, "Number", "StatusCode", OzrData::OfInteger(response.GetStatusCode()));
    if (!response.GetContentType().empty()) appendText("ContentType", response.GetContentType());
    if (response.GetBodyLength() > 0) appendText("Body", response.GetBody()); // up to its first zero byte
    constexpr int nowhere = -1;
    if (IsForStartScript(context, url))
        exception->SetProperty(PropertyId::ExceptionSourceOffset, OzrData::OfInteger(nowhere), false);
    context.Errors().SetException(*exception);
}

} // namespace

void RaiseRequestFailure(OzrContext& context, const OzrUrl& url, IOzrResponse& response,
                         const std::string& reason) {
    Raise(context, url, response, "OZR", OzrErrors::CommunicationFailed,
          context.Messages().Format("OZR", OzrErrors::CommunicationFailed, {reason}));
}

void RaiseServerError(OzrContext& context, const OzrUrl& url, IOzrResponse& response) {
    const std::string& text = response.GetExceptionText();
    std::string method = "Server-Error", message = text;
    int code = 0;
    for (std::string_view left = text; !left.empty();) {
        left.remove_prefix(std::min(left.find_first_not_of(" \t"), left.size()));
        const size_t keyEnd = FindAnyOf(left, ":=;\r\n");
        const std::string_view key = left.substr(0, keyEnd);
        const bool hasValue = keyEnd < left.size() && (left[keyEnd] == ':' || left[keyEnd] == '=');
        left.remove_prefix(keyEnd + hasValue);
        const size_t valueEnd = FindAnyOf(left, ";\r\n");
        const std::string value(left.substr(0, valueEnd));
        left.remove_prefix(std::min(valueEnd + 1, left.size()));
        if (EqualsIgnoreCase(key, "Method")) method = value;
        if (EqualsIgnoreCase(key, "Code")) code = plat::ParseInt(value);
        if (EqualsIgnoreCase(key, "Message")) message = value;
    }
    Raise(context, url, response, method, code, message);
}
