#include "xml/dom/xml_registry.h"

#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

namespace {

// The rows of a name, in the order of registration.
using Rows = std::unordered_map<std::string, std::vector<xmlNameCodes>>;

struct Registries {
    Rows elements;
    Rows attributes;
    std::vector<std::pair<int16_t, std::string>> namespaces;
};

Registries& All() {
    static Registries registries;
    return registries;
}

const std::vector<xmlNameCodes>& RowsOf(const Rows& rows, const std::string& name) {
    static const std::vector<xmlNameCodes> none;
    if (rows.empty()) return none;
    const auto found = rows.find(name);
    return found == rows.end() ? none : found->second;
}

std::optional<int16_t> CodeOfNamespace(const std::string& namespaceURI) {
    for (const auto& [code, uri] : All().namespaces)
        if (uri == namespaceURI) return code;
    return std::nullopt;
}

const xmlNameCodes* RowOfNamespace(const std::vector<xmlNameCodes>& rows,
                                   std::optional<int16_t> namespaceCode) {
    for (const xmlNameCodes& row : rows)
        if (row.namespaceCode == namespaceCode) return &row;
    return nullptr;
}

xmlNameCodes ElementCodes(const std::string& name, std::optional<int16_t> namespaceCode) {
    const auto& rows = RowsOf(All().elements, name);
    if (rows.empty()) return {};
    const xmlNameCodes* row = RowOfNamespace(rows, namespaceCode);
    return row ? *row : rows.back();
}

} // namespace

void RegisterElementFactoryWithCodes(int namespaceCode, int nameCode, const std::string& name,
                                     xmlElementFactory factory) {
    All().elements[name].push_back(
        {static_cast<int16_t>(namespaceCode), static_cast<int16_t>(nameCode), factory});
}

void RegisterNamespaceCode(int code, const std::string& namespaceURI) {
    All().namespaces.emplace_back(static_cast<int16_t>(code), namespaceURI);
}

void RegisterAttributeCode(int namespaceCode, int nameCode, const std::string& name) {
    All().attributes[name].push_back(
        {static_cast<int16_t>(namespaceCode), static_cast<int16_t>(nameCode), nullptr});
}

void ClearXmlRegistries() {
    All() = Registries();
}

xmlNameCodes FindElementCodes(const std::string& tagName) {
    return ElementCodes(tagName, 0);
}

xmlNameCodes FindElementCodes(const std::string& namespaceURI, const std::string& localName) {
    return ElementCodes(localName, CodeOfNamespace(namespaceURI));
}

xmlNameCodes FindAttributeCodes(const std::string& name) {
    const auto& rows = RowsOf(All().attributes, name);
    return rows.empty() ? xmlNameCodes() : rows.front();
}

xmlNameCodes FindAttributeCodes(const std::string& namespaceURI, const std::string& localName) {
    const auto code = namespaceURI.empty() ? std::nullopt : CodeOfNamespace(namespaceURI);
    const xmlNameCodes* row = RowOfNamespace(RowsOf(All().attributes, localName), code);
    return row && code ? *row : xmlNameCodes();
}
