#include "engine/lang/package_descriptions.h"

#include "engine/lang/language_files.h"
#include "engine/text/ignore_case.h"
#include "platform/base/files/file_names.h"
#include "xml/dom/xml_element.h"

namespace {

template <class Matches>
const xmlElement* FindElement(const xmlNode* parent, std::string_view tag, Matches matches) {
    for (const xmlNode* each = parent ? parent->firstChild() : nullptr; each; each = each->nextSibling())
        if (each->IsElement() && each->NodeName() == tag && matches(static_cast<const xmlElement&>(*each)))
            return static_cast<const xmlElement*>(each);
    return nullptr;
}

std::string DescriptionOf(const xmlNode* node) {
    const xmlElement* text = FindElement(node, "description", [](const xmlElement&) { return true; });
    return text ? text->GetText() : std::string();
}

} // namespace

PackageDescriptions::PackageDescriptions(const OzrLangContext& language, const std::string& package) {
    // Our own files have small letters, and any other spelling costs a search.
    const std::string &folder = language.SettingsFolder(), file = "/" + LowerCase(package) + "_def.xml";
    if (folder.empty()) return;
    const auto read = [&](const std::string& from) {
        return ReadLanguageFile(plat::SpellAsOnDisk(from + file));
    };
    document_ = read(folder);
    if (!document_) document_ = read(folder + "/../" + std::to_string(LanguageId::English));
    if (document_) package_ = document_->SelectSingleNode("/package");
}

const xmlNode* PackageDescriptions::FindClass(std::string_view name) const {
    return FindElement(package_, "class",
                       [&](const xmlElement& each) { return each.GetAttribute("name") == name; });
}

std::string PackageDescriptions::OfPackage() const {
    return DescriptionOf(package_);
}

std::string PackageDescriptions::OfClass(std::string_view name) const {
    return DescriptionOf(FindClass(name));
}

std::string PackageDescriptions::OfMember(std::string_view className, Member kind, std::string_view name,
                                          bool isOverload) const {
    constexpr const char* tags[] = {"property", "method", "event"};
    return DescriptionOf(
        FindElement(FindClass(className), tags[static_cast<int>(kind)], [&](const xmlElement& each) {
            return each.GetAttribute("name") == name &&
                   (each.GetAttribute("overload") == "true") == isOverload;
        }));
}
