// What an archive's "project.xml" asks of those who load it.
#pragma once

#include "xml/dom/xml_document.h"
#include "xml/dom/xml_ref.h"

#include <optional>
#include <string>
#include <vector>

class OzrContext;

struct ProjectManifest {
    xmlRef<xmlDocument> document;
    std::string archiveVersion; // empty when it does not say
    std::vector<std::string> imports;
    std::optional<std::string> startUp;
};

// None, with an error pending, for a text that is no XML.
std::optional<ProjectManifest> ReadProjectManifest(OzrContext& context, const std::string& text);
