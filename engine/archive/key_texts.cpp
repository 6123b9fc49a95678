#include "engine/archive/key_texts.h"

#include "platform/base/files/settings.h"
#include "platform/base/text/codepage.h"

namespace {

constexpr std::u16string_view keyPath = u"Software\\Vyrn Software\\Keys";

struct KeyRow {
    std::u16string_view name;
    std::string KeyTexts::* text;
};

constexpr KeyRow keyRows[] = {
    {u"ArchivePassword", &KeyTexts::archivePassword},
    {u"ArchiveKeySuffix", &KeyTexts::archiveKeySuffix},
    {u"BufferKey", &KeyTexts::bufferKey},
    {u"SettingsKey", &KeyTexts::settingsKey},
    {u"DebugProof", &KeyTexts::debugProof},
};

KeyTexts ReadKeyTexts() {
    KeyTexts texts;
    for (const auto owner : {plat::SettingsOwner::Machine, plat::SettingsOwner::User}) {
        const auto key = plat::SettingsKey::Open(keyPath, false, owner);
        for (const KeyRow& row : keyRows) {
            const auto text = key ? key->GetText(row.name) : std::nullopt;
            if (text && !text->empty()) texts.*row.text = plat::ToNarrow(*text);
        }
    }
    return texts;
}

} // namespace

const KeyTexts& KeyTexts::Installed() {
    static const KeyTexts texts = ReadKeyTexts();
    return texts;
}
