#include "engine/net/loader/resource_files.h"

#include "engine/net/loader/ozr_request_loader.h"

#include "xml/dom/xml_node.h"

#include <algorithm>

ResourceFiles::Document ResourceFiles::FileFor(const OzrUrl& script, std::string_view language) {
    const std::string name = "resource." + (language.empty() ? "" : std::string(language) + ".") + "xml";
    OzrUrl file;
    if (!loader_.ResolveUrl(script, OzrUrl(name), file)) return {};
    const std::string key = file.ToString();
    {
        const std::lock_guard guard(lock_);
        if (const auto known = files_.find(key); known != files_.end()) return known->second;
    }
    OzrRequest request(script, file);
    const Document document = loader_.Execute(request) ? ParseXml(request.body) : Document();
    const std::lock_guard guard(lock_);
    return files_.try_emplace(key, document).first->second;
}

std::optional<std::string> ResourceFiles::Find(const OzrUrl& script, std::string_view language,
                                               std::string_view name) {
    const Document document = FileFor(script, language);
    if (!document) return {};
    std::string path = "/resource/" + std::string(name);
    std::replace(path.begin(), path.end(), '.', '/');
    const std::lock_guard guard(lock_);
    const xmlNode* node = document->SelectSingleNode(path);
    return node ? std::optional(node->GetText()) : std::nullopt;
}

void ResourceFiles::Clear() {
    const std::lock_guard guard(lock_);
    files_.clear();
}
