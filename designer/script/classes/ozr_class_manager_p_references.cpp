// The packages that archives and plug-ins add, and the documents that describe them.
#include "designer/base/files/encodings.h"
#include "designer/base/texts/texts.h"
#include "designer/script/classes/ozr_class_manager_p.h"
#include "engine/lang/language_files.h"
#include "engine/net/loader/ozr_request_loader.h"
#include "engine/net/loader/project_manifest.h"
#include "engine/net/url/path_parts.h"
#include "platform/base/system/library.h"
#include "platform/base/text/codepage.h"
#include "xml/dom/xml_dom.h"

#include <filesystem>

namespace {

const xmlElement* ChildOf(const xmlNode* parent, std::string_view tag, const std::string* name = nullptr) {
    for (const xmlNode* each = parent ? parent->firstChild() : nullptr; each; each = each->nextSibling()) {
        const auto* element = each->IsElement() ? static_cast<const xmlElement*>(each) : nullptr;
        if (element && each->NodeName() == tag && (!name || element->GetAttribute("name") == *name))
            return element;
    }
    return nullptr;
}

std::string ResolveLink(const std::string& link, const std::string& documentUrl) {
    OzrUrl url(link);
    if (documentUrl.empty() || url.GetScheme() != UrlScheme::None) return link;
    const OzrUrl base(documentUrl);
    if (!url.GetPath().starts_with('/')) {
        std::string folder, name;
        SplitPath(base.GetPath(), folder, name);
        url.SetPath(CombinePath(folder, url.GetPath()));
    }
    url.SetScheme(base.GetScheme());
    url.SetHost(base.GetHost());
    url.SetPort(base.GetPort());
    return url.ToString();
}

// The desktop will be asked to open it, so what somebody else's archive names must be a page.
std::string HelpLinkOf(const xmlNode* element, bool isInstalled) {
    const xmlElement* help = ChildOf(element, "help");
    const std::string link = help ? help->GetAttribute("xlink:href") : "";
    if (link.empty()) return {};
    const std::string resolved = ResolveLink(link, element->GetDocumentUrl());
    return isInstalled || OzrUrl(resolved).IsHttp() ? plat::Utf8FromNarrow(resolved) : "";
}

void ReadFlag(const xmlElement& designer, const std::string& name, bool& flag) {
    const std::string value = designer.GetAttribute(name);
    if (value == "true" || value == "false") flag = value == "true";
}

// A later one goes before the first unless it is for another language than the user's.
std::string ReferenceLinkOf(const xmlDocument& manifest, int languageId) {
    const std::string_view wanted = languageId == LanguageId::Japanese ? "ja" : "en";
    const xmlElement* chosen = nullptr;
    for (const xmlNode* node :
         const_cast<xmlDocument&>(manifest).SelectNodes("/project/ozainfo/project_reference")) {
        const auto* element = static_cast<const xmlElement*>(node);
        const std::string language = element->GetAttribute("lang");
        if (!chosen || language.empty() || language == wanted) chosen = element;
    }
    return chosen ? chosen->GetAttribute("xlink:href") : "";
}

xmlRef<xmlDocument> ReadPluginDefinition(const OzrPackageDescriptor& package, int languageId) {
    const std::filesystem::path library =
        std::static_pointer_cast<plat::Library>(package.library)->FileName();
    const std::string file = plat::Utf8FromNarrow(package.name) + "_def.xml";
    return ReadLanguageFile(library.parent_path() / "lang" / std::to_string(languageId) / file);
}

} // namespace

void OzrClassManagerP::LoadProjectReferences(std::string_view archiveUrl, const void* manifest) {
    const std::string link = ReferenceLinkOf(*static_cast<const xmlDocument*>(manifest), language_.Id());
    if (link.empty() || !fetching_) return;
    OzrUrl base = OzrRequestLoader::ParseUrl(archiveUrl);
    base.SetPath(base.GetPath() + "/project.xml");
    const auto file = OzrRequestLoader::Of(*fetching_)->Execute({base, OzrRequestLoader::ParseUrl(link)});
    if (const auto read = file ? ReadProjectManifest(*fetching_, file->body) : std::nullopt) {
        read->document->documentURI = file->url.ToString();
        documents_.push_back(read->document);
        messages_ = Tr("script.referenceRead", FromNarrow(link)).toStdString();
        return;
    }
    const OzrError error = fetching_->Errors().Get().value_or(OzrError());
    fetching_->Errors().Clear(); // the archive serves without its descriptions
    messages_ = Tr("script.referenceFailed").toStdString() + '\n' +
                plat::Utf8FromNarrow(link + ' ' + error.package + ' ' + std::to_string(error.code) + ' ' +
                                     error.text);
}

OzrPackageDescriptor& OzrClassManagerP::RegisterPackage(std::unique_ptr<OzrPackageDescriptor> package) {
    const std::string& name = package->name;
    if (package->isPlugin) {
        const auto document = ReadPluginDefinition(*package, language_.Id());
        if (const xmlElement* element = ChildOf(document.get(), "package", &name))
            descriptions_.try_emplace(name, document, *element);
    } else {
        for (const auto& document : documents_)
            if (const xmlElement* element = ChildOf(ChildOf(document.get(), "project_ref"), "package", &name))
                descriptions_.try_emplace(name, document, *element);
    }
    return OzrClassManagerD::RegisterPackage(std::move(package));
}

std::string OzrClassManagerP::HelpUrlOf(const OzrPackageDescriptor& package) const {
    const PackageDescriptions* texts = package.IsBuiltIn() ? nullptr : DescriptionsOf(package);
    return texts ? HelpLinkOf(texts->PackageElement(), package.isPlugin) : "";
}

OzrClassDescriptor& OzrClassManagerP::RegisterClass(const OzrPackageDescriptor& package,
                                                    std::unique_ptr<OzrClassDescriptor> added) {
    OzrClassDescriptor& registered = OzrClassManagerD::RegisterClass(package, std::move(added));
    added_.push_back(&registered);
    ClassInfo info = InfoOf(registered);
    const PackageDescriptions* texts = DescriptionsOf(package);
    if (const xmlNode* element = texts ? texts->FindClass(registered.Name()) : nullptr) {
        const std::string description = texts->OfClass(registered.Name());
        if (!description.empty()) info.description = plat::Utf8FromNarrow(description);
        ReadDefinition(registered, *element, info);
    }
    infos_[registered.Name()] = std::move(info);
    return registered;
}

void OzrClassManagerP::ReadDefinition(const OzrClassDescriptor& added, const xmlNode& element,
                                      ClassInfo& info) {
    info.helpUrl = HelpLinkOf(&element, added.package->isPlugin);
    if (info.helpUrl.empty()) info.helpUrl = HelpUrlOf(*added.package);
    const xmlElement* designer = ChildOf(&element, "designer");
    if (!designer) return;
    bool hasShownBase = false;
    for (const OzrClassDescriptor* base = added.base; base; base = base->base)
        hasShownBase |= InfoOf(*base).isShown;
    if (hasShownBase || designer->GetAttribute("show") == "false") ReadFlag(*designer, "show", info.isShown);
    ReadFlag(*designer, "createChild", info.createsChildren);
    ReadFlag(*designer, "ignoreSize", info.ignoresSize);
    naming_.SetObjectNaming(plat::Utf8FromNarrow(added.Name()),
                            plat::Utf8FromNarrow(designer->GetAttribute("objectName")));
}

void OzrClassManagerP::UnloadPackages() {
    for (OzrClassDescriptor* each : std::exchange(added_, {})) each->script.reset();
}
