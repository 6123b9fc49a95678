#include "engine/net/loader/project_manifest.h"

#include "engine/vm/context/ozr_context.h"

#include "xml/dom/xml_dom.h"

namespace {

ProjectManifest Read(xmlRef<xmlDocument> document) {
    ProjectManifest manifest;
    if (const xmlNode* version = document->SelectSingleNode("/project/ozainfo/ozaversion"))
        manifest.archiveVersion = version->GetText();
    for (const xmlNode* source : document->SelectNodes("/project/import/@src"))
        manifest.imports.push_back(source->GetNodeValue());
    if (const xmlNode* source = document->SelectSingleNode("/project/startup/@src"))
        manifest.startUp = source->GetNodeValue();
    manifest.document = std::move(document);
    return manifest;
}

} // namespace

std::optional<ProjectManifest> ReadProjectManifest(OzrContext& context, const std::string& text) {
    xmlTextReader reader(text.c_str());
    xmlParser parser;
    try {
        if (parser.Parse(reader)) return Read(xmlAdopt(parser.DetachDocument()));
        context.Errors().SetError("XML", 1, {parser.errorCode(), parser.GetErrorText()});
    } catch (const xmlDOMException& error) {
        context.Errors().SetError("DOM", error.code);
    }
    return {};
}
