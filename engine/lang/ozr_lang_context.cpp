#include "engine/lang/ozr_lang_context.h"

#include "engine/lang/language_files.h"
#include "engine/text/ignore_case.h"
#include "platform/base/text/number_text.h"
#include "xml/dom/xml_element.h"
#include "xml/dom/xml_markup.h"

#include <cstdlib>
#include <filesystem>

int LanguageId::OfUser() {
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(variable);
        if (!value || !*value) continue;
        const std::string_view language = value; // "ja_JP.UTF-8"
        return language.substr(0, language.find_first_of("_.@")) == "ja" ? Japanese : English;
    }
    return English;
}

OzrLangContext::OzrLangContext() {
    if (const auto document = ReadBuiltInFile("system.xml")) ReadSettings(*document);
}

const OzrLangContext& OzrLangContext::BuiltIn() {
    static const OzrLangContext builtIn;
    return builtIn;
}

bool OzrLangContext::Load(const std::string& name, int languageId, const std::string& programFolder) {
    const std::string languages = programFolder + "/settings.v41/" + name + "/";
    std::string folder = languages + std::to_string(languageId);
    std::error_code ignored;
    const bool isFallback = !std::filesystem::exists(folder, ignored);
    if (isFallback) folder = languages + std::to_string(LanguageId::English);
    if (!std::filesystem::exists(folder, ignored)) return false;
    if (!OpenLanguageFolder(folder) || !ReadSystemXml(folder + "/system.xml")) return false;
    const std::string caption = isFallback ? CaptionFontFace() : std::string();
    if (!caption.empty()) fonts_.SetAllFaces(caption);
    return true;
}

bool OzrLangContext::ReadSystemXml(const std::string& diskName) {
    const auto document = ReadLanguageFile(diskName);
    if (!document) return false;
    folder_ = std::filesystem::path(diskName).parent_path().string();
    if (folder_.empty()) folder_ = ".";
    messages_.clear();
    ReadSettings(*document);
    // Another code page's name would be wrong for the documents that the engine writes.
    constexpr int engineCodePage = 932;
    if (codePage_ == engineCodePage) xmlNativeEncoding = encoding_;
    return true;
}

// A section that the file lacks leaves its settings as they are.
void OzrLangContext::ReadSettings(xmlNode& document) {
    if (const xmlNode* section = document.SelectSingleNode("/config/locale")) ReadLocaleValues(*section);
    if (const xmlNode* section = document.SelectSingleNode("/config/fontset")) ReadFonts(*section);
    if (xmlNode* section = document.SelectSingleNode("/config/datetime")) ReadDates(*section);
}

namespace {

template <class Visit>
void ForEachElement(const xmlNode& parent, Visit visit) {
    for (xmlNode* each = parent.firstChild(); each; each = each->nextSibling())
        if (each->IsElement()) visit(static_cast<const xmlElement&>(*each));
}

int NumberOf(const xmlElement& element, const char* attribute) {
    return plat::ParseInt(element.GetAttribute(attribute));
}

} // namespace

void OzrLangContext::ReadLocaleValues(const xmlNode& section) {
    values_.clear();
    ForEachElement(section, [&](const xmlElement& element) {
        const std::string type = element.GetAttribute("type"), text = element.GetAttribute("value");
        if (type.empty() || text.empty()) return;
        LocaleValue& added = values_.emplace_back();
        added.name = element.NodeName();
        if (plat::ParseInt(type) == 0)
            added.value.SetInteger(plat::ParseInt(text));
        else
            added.value.SetString(text);
    });
    const auto text = [&](const char* name, std::string& setting) {
        if (const OzrData value = GetLocaleValue(name); value.Type() == OzrDataType::String)
            setting = value.GetText();
    };
    if (const OzrData page = GetLocaleValue("codepage"); page.Type() == OzrDataType::Integer)
        codePage_ = page.Integer();
    text("encoding", encoding_);
    text("lang", language_);
    text("currency", locale_.currencySymbol);
}

void OzrLangContext::ReadFonts(const xmlNode& section) {
    fonts_ = {};
    ForEachElement(section, [&](const xmlElement& element) {
        if (element.NodeName() != "font") return;
        fonts_.Set(NumberOf(element, "kind"), NumberOf(element, "face"),
                   {element.GetAttribute("name"), NumberOf(element, "sizebase")});
    });
}

void OzrLangContext::ReadDates(xmlNode& section) {
    ForEachElement(section, [&](const xmlElement& element) {
        if (element.NodeName() != "format") return;
        const std::string type = element.GetAttribute("type");
        if (type == "date_time") locale_.dateTimeFormat = element.GetText();
        if (type == "date") locale_.dateFormat = element.GetText();
        if (type == "time") locale_.timeFormat = element.GetText();
    });
    const xmlNodeList eras = section.SelectNodes("calendar/era");
    if (!eras.empty()) locale_.eras.clear();
    for (const xmlNode* each : eras) {
        const auto& era = static_cast<const xmlElement&>(*each);
        locale_.AddEra({.startYear = NumberOf(era, "year"),
                        .startMonth = NumberOf(era, "month"),
                        .startDay = NumberOf(era, "day"),
                        .name = era.GetAttribute("name"),
                        .symbol = era.GetAttribute("symbol")});
    }
    if (const xmlNode* node = section.SelectSingleNode("calendar/dayname")) {
        const auto& days = static_cast<const xmlElement&>(*node);
        const auto day = [&](const char* name) { return days.GetAttribute(name); };
        locale_.SetDayNames(
            {day("mon"), day("tue"), day("wed"), day("thu"), day("fri"), day("sat"), day("sun")});
    }
}

OzrData OzrLangContext::GetLocaleValue(std::string_view name) const {
    for (const LocaleValue& each : values_)
        if (each.name == name) return each.value;
    OzrData null;
    null.SetNull();
    return null;
}

const std::string* OzrLangContext::FindMessage(std::string_view catalogue, int code) const {
    const std::string name = LowerCase(std::string(catalogue));
    const std::lock_guard guard(mutex_);
    auto found = messages_.find(name);
    if (found == messages_.end()) {
        // Scripts can name a catalogue, so only names that are known lead to a file.
        const std::string file = name + "_msg.xml";
        const auto builtIn = ReadBuiltInFile(file);
        if (!builtIn) return nullptr;
        found = messages_.try_emplace(std::move(name)).first;
        found->second.Add(*builtIn);
        const auto own = folder_.empty() ? xmlRef<xmlDocument>() : ReadLanguageFile(folder_ + "/" + file);
        if (own) found->second.Add(*own);
    }
    return found->second.Find(code);
}
