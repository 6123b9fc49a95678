#include "engine/lang/language_files.h"

#include "built_in_language.h"
#include "xml/dom/xml_dom_exception.h"
#include "xml/text/xml_parser.h"

#include <algorithm>

namespace {

template <class Parse>
xmlRef<xmlDocument> Load(Parse parse) {
    xmlParser parser;
    try {
        if (parse(parser)) return xmlAdopt(parser.DetachDocument());
    } catch (const xmlDOMException&) {
    }
    return {};
}

} // namespace

xmlRef<xmlDocument> ReadLanguageFile(const std::string& diskName) {
    return Load([&](xmlParser& parser) { return parser.ParseFile(diskName); });
}

xmlRef<xmlDocument> ReadBuiltInFile(std::string_view name) {
    const auto file = std::find_if(std::begin(builtInLanguage), std::end(builtInLanguage),
                                   [&](const BuiltInFile& each) { return each.name == name; });
    if (file == std::end(builtInLanguage)) return {};
    xmlTextReader reader(file->text);
    return Load([&](xmlParser& parser) { return parser.Parse(reader); });
}
