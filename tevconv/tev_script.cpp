#include "tevconv/tev_script.h"

#include "engine/text/escapes.h"
#include "platform/base/text/codepage.h"
#include "xml/dom/xml_dom.h"

#include <string_view>

namespace {

std::string ValueAt(xmlNode& node, const char* path) {
    const xmlNode* found = node.SelectSingleNode(path);
    return found ? found->GetNodeValue() : std::string();
}

std::string BodyAt(xmlNode& node, const char* path) {
    const xmlNode* body = node.SelectSingleNode(path);
    return body && body->firstChild() ? EscapeForTev(body->firstChild()->GetNodeValue()) : std::string();
}

std::string HeadersAt(xmlNode& node, const char* path) {
    std::string lines;
    for (xmlNode* parameter : node.SelectNodes(path))
        lines += EscapeForTev(ValueAt(*parameter, "@name")) + ": " +
                 EscapeForTev(ValueAt(*parameter, "@value")) + "\r\n";
    return lines;
}

void Replace(std::string& text, std::string_view word, const std::string& value) {
    std::string replaced;
    size_t begin = 0;
    for (size_t found; (found = text.find(word, begin)) != std::string::npos; begin = found + word.size())
        replaced.append(text, begin, found - begin).append(value);
    text = replaced.append(text, begin);
}

std::string MakePage(xmlNode& request, std::string page) {
    const xmlNode* first = request.GetAttributes()->Item(0);
    const std::string uri = first ? first->GetNodeValue() : std::string();
    // Later words are also replaced within the values of earlier ones.
    Replace(page, "TARROW_PAGE_TITLE", uri);
    Replace(page, "TARROW_PAGE_URL", uri);
    Replace(page, "TARROW_PAGE_REQUESTHEADERS", HeadersAt(request, "header/parameter"));
    Replace(page, "TARROW_PAGE_RESPONSEHEADERS", HeadersAt(request, "response/header/parameter"));
    Replace(page, "TARROW_PAGE_POSTDATA", BodyAt(request, "body"));
    Replace(page, "TARROW_PAGE_CONTENT", BodyAt(request, "response/body"));
    return page;
}

void AppendEscaped(std::string& out, char16_t unit) {
    constexpr char hexDigits[] = "0123456789ABCDEF";
    const std::string_view entity = XmlEntityOf(unit);
    if (!entity.empty()) {
        out += entity;
        return;
    }
    if (unit >= 32 && unit <= 126) {
        out += static_cast<char>(unit);
        return;
    }
    out += "&#x";
    for (int shift = 12; shift >= 0; shift -= 4) out += hexDigits[(unit >> shift) & 15];
    out += ';';
}

} // namespace

std::string EscapeForTev(const std::string& text) {
    std::string escaped;
    for (char16_t unit : plat::FromNarrow(text)) AppendEscaped(escaped, unit);
    return escaped;
}

std::optional<std::string> MakeTevScript(const char* httplog, const TevTemplates& templates) {
    xmlTextReader reader(httplog);
    xmlParser parser;
    if (!parser.Parse(reader)) return std::nullopt;
    const xmlRef<xmlDocument> document = xmlAdopt(parser.DetachDocument());
    std::string script = templates.header;
    for (xmlNode* request : document->SelectNodes("//httplog/request"))
        script += MakePage(*request, templates.page);
    return script + "</script>";
}
