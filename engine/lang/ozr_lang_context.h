// The user's language: the folder with its files, and what "system.xml" there says about fonts, dates and
// texts.
#pragma once

#include "engine/core/value/ozr_data.h"
#include "engine/core/value/ozr_locale.h"
#include "engine/lang/font_table.h"
#include "engine/lang/message_texts.h"
#include "platform/base/system/process.h"

#include <map>
#include <mutex>

namespace LanguageId {
constexpr int English = 1033, Japanese = 1041;
int OfUser(); // as the environment says: Japanese, or else English
}

// Loaded before the first context is made, then only read, from any thread.
class OzrLangContext {
public:
    OzrLangContext(); // English, as the program has it built in
    virtual ~OzrLangContext() = default;
    OzrLangContext(const OzrLangContext&) = delete;
    OzrLangContext& operator=(const OzrLangContext&) = delete;

    static const OzrLangContext& BuiltIn();

    // Takes the language from the folder "settings.v41/NAME/ID" below the program's, or from the English one
    // beside it. False when neither has a readable system.xml; everything built in then stays.
    bool Load(const std::string& name = "lang", int languageId = LanguageId::OfUser(),
              const std::string& programFolder = plat::ProgramFolder());
    // Takes it from any system.xml and the files beside it.
    bool ReadSystemXml(const std::string& diskName);

    const std::string& SettingsFolder() const { return folder_; } // empty: built in
    int Id() const { return language_ == "ja" ? LanguageId::Japanese : LanguageId::English; }
    const std::string& Code() const { return language_; } // "en"
    int CodePage() const { return codePage_; }
    const OzrLocale& Locale() const { return locale_; }
    OzrData GetLocaleValue(std::string_view name) const; // null when absent

    const OzrFontTable& Fonts() const { return fonts_; }
    std::string GetFontFace(int kind, int flags) const { return fonts_.Face(kind, flags); }

    // A message as it stands in its file, before its arguments are put in. Null when there is none.
    const std::string* FindMessage(std::string_view catalogue, int code) const;

protected:
    OzrFontTable& ChangeFonts() { return fonts_; }

    // For hosts that have more to load from there; false refuses the language.
    virtual bool OpenLanguageFolder(const std::string& /*folder*/) { return true; }
    // The face in which the system writes captions. It serves when the user's language has no folder.
    virtual std::string CaptionFontFace() const { return {}; }

private:
    void ReadSettings(xmlNode& document);
    void ReadLocaleValues(const xmlNode& section);
    void ReadFonts(const xmlNode& section);
    void ReadDates(xmlNode& section);

    struct LocaleValue {
        std::string name;
        OzrData value;
    };

    std::string folder_;
    std::string encoding_, language_;
    int codePage_ = 0;
    OzrLocale locale_;
    OzrFontTable fonts_;
    std::vector<LocaleValue> values_;
    mutable std::mutex mutex_; // guards the rest
    mutable std::map<std::string, MessageTexts, std::less<>> messages_;
};
