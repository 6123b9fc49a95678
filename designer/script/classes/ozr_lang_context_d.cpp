#include "designer/script/classes/ozr_lang_context_d.h"

#include "designer/base/texts/texts.h"

const OzrLangContextD& OzrLangContextD::OfUser() {
    return Of(TextLanguage());
}

const OzrLangContextD& OzrLangContextD::Of(int languageId) {
    if (languageId == LanguageId::Japanese) {
        static const OzrLangContextD japanese(LanguageId::Japanese);
        return japanese;
    }
    static const OzrLangContextD english(LanguageId::English);
    return english;
}

const PackageDescriptions& OzrLangContextD::DescriptionsOf(const std::string& builtInPackage) const {
    const std::lock_guard guard(descriptionsLock_);
    return descriptions_.try_emplace(builtInPackage, *this, builtInPackage).first->second;
}
