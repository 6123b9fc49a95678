#include "engine/net/loader/resource_files.h"

#include "engine/net/loader/ozr_request_loader.h"
#include "engine/vm/context/ozr_context.h"
#include "xml/dom/xml_dom.h"

#include <algorithm>

std::optional<ResourceFiles::File> ResourceFiles::FileFor(const OzrUrl& script, std::string_view language) {
    const std::string name = "resource." + (language.empty() ? "" : std::string(language) + ".") + "xml";
    OzrUrl url;
    if (!loader_.ResolveUrl(script, OzrUrl(name), url)) return {};
    const std::string key = url.ToString();
    {
        const std::lock_guard guard(lock_);
        if (const auto known = files_.find(key); known != files_.end()) return known->second;
    }
    const File file = Read(script, url);
    const std::lock_guard guard(lock_);
    return files_.try_emplace(key, file).first->second;
}

// A file that is not there is no fault: its scripts may mean names of their own.
ResourceFiles::File ResourceFiles::Read(const OzrUrl& script, const OzrUrl& url) {
    File file{.address = ShownAddress(url)};
    OzrRequest request(script, url);
    request.canBeMissing = true;
    const auto texts = loader_.Execute(request);
    file.isMissing = texts && texts->isMissing;
    if (file.isMissing) return file;
    if (!texts) {
        const std::optional<OzrError> error = context_.Errors().Get();
        loader_.notices.Tell(LoadNotices::NoTextsCame, {file.address, error ? error->text : ""});
        return file;
    }
    // The designer fetches nothing from outside for a drawing, and has said so.
    if (texts->body.empty() && context_.Classes().GetEdition() == Edition::Design) return file;
    xmlTextReader reader(texts->body.c_str());
    xmlParser parser;
    std::string reason;
    try {
        if (parser.Parse(reader)) file.document = xmlAdopt(parser.DetachDocument());
        if (file.document && file.document->SelectSingleNode("/resource")) return file;
        // Some servers excuse themselves in XML.
        reason = file.document ? "no element \"resource\"" : parser.GetErrorText();
        file.document = {};
        reason.resize(std::min(reason.find(" : line="), reason.size())); // that goes with the file's name
    } catch (const xmlDOMException& error) {                             // the text breaks a rule of the tree
        reason = "DOM " + std::to_string(error.code);
    }
    loader_.notices.Tell(LoadNotices::BrokenTexts, {file.address, parser.errorLine(), reason});
    return file;
}

std::optional<std::string> ResourceFiles::Find(const OzrUrl& script, std::string_view language,
                                               std::string_view name) {
    const std::optional<File> file = FileFor(script, language);
    if (!file || file->isMissing) return {};
    if (!file->document) {
        lost_++;
        return {};
    }
    std::string path = "/resource/" + std::string(name);
    std::replace(path.begin(), path.end(), '.', '/');
    {
        const std::lock_guard guard(lock_);
        if (const xmlNode* node = file->document->SelectSingleNode(path)) return node->GetText();
    }
    loader_.notices.Tell(LoadNotices::NoSuchText, {file->address, name});
    return {};
}

void ResourceFiles::Clear() {
    const std::lock_guard guard(lock_);
    files_.clear();
}
