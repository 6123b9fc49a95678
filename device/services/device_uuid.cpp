#include "device/services/device_uuid.h"

#include "device/root/device_settings.h"
#include "device/root/system_values.h"
#include "engine/archive/cipher.h"
#include "engine/net/url/host_and_port.h"
#include "engine/text/base64.h"
#include "platform/base/files/settings.h"
#include "platform/base/text/codepage.h"

#include <QUuid>

namespace {

constexpr size_t uuidLength = 36;
constexpr CipherSpec settingCipher{.kind = CipherKind::TripleDes, .keyHash = HashKind::Sha1};

bool IsIdentifier(std::string_view text) {
    constexpr size_t longest = 16;
    return !text.empty() && text.size() <= longest && std::ranges::all_of(text, [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    });
}

std::string ServerText(const OzrUrl& url) {
    if (url.GetScheme() == UrlScheme::File) return "localfile";
    const std::string text = HostAndPort{url.GetHost(), std::max(url.GetPort(), 0)}.ToString();
    return text.empty() ? "localhost" : text;
}

} // namespace

std::string EncryptSettingValue(std::string_view text, std::string_view password) {
    if (text.empty() || password.empty()) return {};
    return Base64Encode(EncryptBytes(settingCipher, password, text).data);
}

std::string DecryptSettingValue(std::string_view text, std::string_view password) {
    const std::optional<std::string> bytes = Base64Decode(text);
    return bytes && !password.empty() ? DecryptBytes(settingCipher, password, *bytes).data : std::string();
}

DeviceUuid::DeviceUuid(std::string_view identifier, std::string_view key, const OzrUrl& script)
    : identifier_(identifier), path_(DeviceSettings::KeyPath(u"uuid")) {
    if (key.empty()) return;
    path_ += u'\\' + plat::FromNarrow(ServerText(script));
    password_ = ServerText(script) + std::string(key) + HostName();
}

DeviceUuid::Error DeviceUuid::Read(std::string& uuid) const {
    if (!IsIdentifier(identifier_)) return WrongIdentifier;
    const auto key = plat::SettingsKey::Open(path_);
    const auto stored = key ? key->Get(plat::FromNarrow(identifier_)) : std::nullopt;
    const auto* bytes = stored ? std::get_if<plat::SettingBytes>(&*stored) : nullptr;
    if (!bytes) return None;
    std::string text(bytes->begin(), bytes->end());
    if (!password_.empty()) text = DecryptSettingValue(text, password_);
    if (text.size() == uuidLength) uuid = text;
    return uuid.empty() && !password_.empty() ? WrongKey : None;
}

DeviceUuid::Error DeviceUuid::Get(std::string& uuid) const {
    if (const Error error = Read(uuid); error || !uuid.empty()) return error;
    uuid = QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper().toStdString();
    const std::string text = password_.empty() ? uuid : EncryptSettingValue(uuid, password_);
    if (text.empty()) return WrongKey;
    auto key = plat::SettingsKey::Open(path_, true);
    const plat::SettingBytes bytes(text.begin(), text.end());
    return key && key->Set(plat::FromNarrow(identifier_), bytes) ? None : NoSettings;
}

DeviceUuid::Error DeviceUuid::Delete(bool& wasThere) const {
    std::string uuid;
    const Error error = Read(uuid);
    auto key = uuid.empty() ? std::nullopt : plat::SettingsKey::Open(path_);
    wasThere = key && key->Delete(plat::FromNarrow(identifier_));
    return error;
}
