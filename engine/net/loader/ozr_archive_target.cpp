#include "engine/net/loader/ozr_archive_target.h"

#include "platform/base/files/file_names.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/letter_case.h"
#include "platform/base/text/twin_characters.h"
#include "xml/dom/xml_dom.h"

#include <algorithm>

namespace {

constexpr char manifestName[] = "project.xml";

// As packers write a name, whose letters a URL may have given in UTF-8.
std::string PackedName(std::string_view member) {
    return plat::NarrowPath(plat::WithTwins(plat::Utf8FromName(member), plat::TwinOfFiles));
}

} // namespace

xmlRef<xmlDocument> ParseXml(const std::string& text) {
    xmlTextReader reader(text.c_str());
    xmlParser parser;
    try {
        if (parser.Parse(reader)) return xmlAdopt(parser.DetachDocument());
    } catch (const xmlDOMException&) { // the text breaks a rule of the tree
    }
    return {};
}

bool OzrArchiveTarget::OpenImage(std::string image) {
    return extractor_.Open(std::move(image)) && extractor_.ReadDirectory();
}

std::unique_ptr<OzrArchiveResponse> OzrArchiveTarget::Send(std::string_view member) {
    if (manifest_ && member != manifestName) return nullptr;
    OzrUrl url = url_;
    url.SetPath(url_.GetPath() + "/" + std::string(member));
    auto response = std::make_unique<OzrArchiveResponse>(url);
    if (manifest_)
        response->body = *manifest_;
    else
        Fill(*response, member);
    return response;
}

void OzrArchiveTarget::Fill(OzrArchiveResponse& response, std::string_view member) {
    const uint64_t longest = HttpLimits().longestBody;
    const auto& entries = extractor_.Entries();
    const auto find = [&](std::string_view name) {
        const auto exact = std::ranges::find(entries, name, &CArcCentralDir::name);
        if (exact != entries.end()) return exact; // as in a folder, where another case can be another file
        const std::u16string wide = plat::FromNarrow(name);
        return std::ranges::find_if(entries, [&](const auto& each) {
            return each.name.size() == name.size() &&
                   plat::EqualsInAnyCase(plat::FromNarrow(each.name), wide);
        });
    };
    auto entry = find(member);
    if (entry == entries.end()) entry = find(PackedName(member));
    response.status = 404;
    if (entry == entries.end()) return;
    if (entry->uncompressedSize > longest) {
        response.status = http_error::tooLarge;
        return;
    }
    std::optional<std::string> content = extractor_.ExtractEntry(*entry);
    if (!content && onDamaged) onDamaged();
    if (!content && member == manifestName) response.status = 500; // to lack one is no fault, this is
    if (!content) return;
    response.status = 200;
    response.body = std::move(*content);
    response.lastModified = entry->TimeText();
    response.isSecret = entry->IsEncrypted();
}

const OzaInfo* OzrArchiveTarget::GetInfo() {
    static constexpr std::pair<const char*, std::string OzaInfo::*> texts[] = {
        {"description", &OzaInfo::description}, {"company", &OzaInfo::company},
        {"copyright", &OzaInfo::copyright},     {"ozaversion", &OzaInfo::ozaVersion},
        {"ozrversion", &OzaInfo::ozrVersion},   {"comment", &OzaInfo::comment},
        {"version", &OzaInfo::version},
    };
    if (info_) return &*info_;
    const auto manifest = Send(manifestName);
    const auto document = manifest->status == 200 ? ParseXml(manifest->body) : xmlRef<xmlDocument>();
    xmlNode* section = document ? document->SelectSingleNode("/project/ozainfo") : nullptr;
    if (!section) return nullptr;
    info_.emplace();
    for (const auto& [name, text] : texts)
        if (const xmlNode* node = section->SelectSingleNode(name)) *info_.*text = node->GetText();
    return &*info_;
}
