#include "engine/lang/ozr_message_catalog.h"

#include "engine/lang/language_files.h"
#include "engine/text/ignore_case.h"

#include <algorithm>

std::string OzrMessageCatalog::Format(std::string_view catalogue, int code, MessageArguments arguments) {
    const std::string* format = language_.FindMessage(catalogue, code);
    if (format) return FormatMessage(*format, arguments);
    const std::lock_guard guard(mutex_);
    format = FindPluginMessage(catalogue, code);
    if (format) return FormatMessage(*format, arguments);
    return FormatMessage("unknown message code (%s-%d)", {catalogue, code});
}

void OzrMessageCatalog::AddCatalogue(std::string_view name, const std::string& diskName) {
    const std::lock_guard guard(mutex_);
    if (!FindCatalogue(name)) catalogues_.push_back({std::string(name), diskName, nullptr});
}

void OzrMessageCatalog::RemovePackageCatalogues() {
    const std::lock_guard guard(mutex_);
    catalogues_.clear();
}

OzrMessageCatalog::Catalogue* OzrMessageCatalog::FindCatalogue(std::string_view name) {
    const auto found = std::find_if(catalogues_.begin(), catalogues_.end(),
                                    [&](const Catalogue& each) { return EqualsIgnoreCase(each.name, name); });
    return found == catalogues_.end() ? nullptr : &*found;
}

const std::string* OzrMessageCatalog::FindPluginMessage(std::string_view catalogue, int code) {
    Catalogue* found = FindCatalogue(catalogue);
    if (!found) return nullptr;
    if (!found->texts) {
        found->texts = std::make_unique<MessageTexts>(); // stays empty when the file is damaged
        if (const auto document = ReadLanguageFile(found->file)) found->texts->Add(*document);
    }
    return found->texts->Find(code);
}
