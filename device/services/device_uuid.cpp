#include "device/services/device_uuid.h"

#include "device/root/device_settings.h"
#include "device/root/system_values.h"
#include "engine/archive/cipher.h"
#include "engine/net/url/host_and_port.h"
#include "engine/text/base64.h"
#include "engine/text/ignore_case.h"
#include "platform/base/files/settings.h"
#include "platform/base/text/codepage.h"

#include <QUuid>
#include <algorithm>

namespace {

constexpr size_t uuidLength = 36;
constexpr CipherSpec settingCipher{.kind = CipherKind::TripleDes, .keyHash = HashKind::Sha1};

bool IsIdentifier(std::string_view text) {
    constexpr size_t longest = 16;
    return !text.empty() && text.size() <= longest && std::ranges::all_of(text, [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    });
}

constexpr std::string_view thisMachine = "localfile";

std::string HostText(const OzrUrl& server) {
    if (server.GetScheme() == UrlScheme::File) return std::string(thisMachine);
    const std::string text = HostAndPort{server.GetHost(), std::max(server.GetPort(), 0)}.ToString();
    return text.empty() ? "localhost" : text;
}

// Host and port are enough, unless others could share them: files of this machine, or whoever answers http.
std::string ServerText(const ScriptOrigin& origin) {
    const std::string host = HostText(origin.Server());
    const bool isShared = origin.IsServer() && EqualsIgnoreCase(host, thisMachine);
    return origin.IsSecure() || isShared ? LowerCase(origin.ToString()) : host;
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

DeviceUuid::DeviceUuid(std::string_view identifier, std::string_view key, const ScriptOrigin& origin)
    : identifier_(identifier), place_{DeviceSettings::KeyPath(u"uuid"), {}} {
    if (key.empty()) return;
    place_ = PlaceFor(ServerText(origin), key);
    const std::string host = HostText(origin.Server());
    if (origin.IsSecure() && !EqualsIgnoreCase(host, thisMachine)) former_ = PlaceFor(host, key);
}

DeviceUuid::Place DeviceUuid::PlaceFor(const std::string& server, std::string_view key) {
    return {DeviceSettings::KeyPath(u"uuid") + u'\\' + plat::FromNarrow(server),
            server + std::string(key) + HostName()};
}

DeviceUuid::Error DeviceUuid::Read(const Place& place, std::string& uuid) const {
    const auto key = plat::SettingsKey::Open(place.path);
    const auto stored = key ? key->Get(plat::FromNarrow(identifier_)) : std::nullopt;
    const auto* bytes = stored ? std::get_if<plat::SettingBytes>(&*stored) : nullptr;
    if (!bytes) return None;
    std::string text(bytes->begin(), bytes->end());
    if (!place.password.empty()) text = DecryptSettingValue(text, place.password);
    if (text.size() == uuidLength) uuid = text;
    return uuid.empty() && !place.password.empty() ? WrongKey : None;
}

DeviceUuid::Error DeviceUuid::Write(const std::string& uuid) const {
    const std::string text = place_.password.empty() ? uuid : EncryptSettingValue(uuid, place_.password);
    if (text.empty()) return WrongKey;
    auto key = plat::SettingsKey::Open(place_.path, true);
    const plat::SettingBytes bytes(text.begin(), text.end());
    return key && key->Set(plat::FromNarrow(identifier_), bytes) ? None : NoSettings;
}

// Servers know their devices by it, so it moves along.
DeviceUuid::Error DeviceUuid::Find(std::string& uuid) const {
    if (!IsIdentifier(identifier_)) return WrongIdentifier;
    if (const Error error = Read(place_, uuid); error || !uuid.empty() || !former_) return error;
    if (const Error error = Read(*former_, uuid); error || uuid.empty()) return error;
    const Error error = Write(uuid);
    auto key = error ? std::nullopt : plat::SettingsKey::Open(former_->path);
    if (key) key->Delete(plat::FromNarrow(identifier_));
    return error;
}

DeviceUuid::Error DeviceUuid::Get(std::string& uuid) const {
    if (const Error error = Find(uuid); error || !uuid.empty()) return error;
    uuid = QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper().toStdString();
    return Write(uuid);
}

DeviceUuid::Error DeviceUuid::Delete(bool& wasThere) const {
    std::string uuid;
    const Error error = Find(uuid);
    auto key = uuid.empty() ? std::nullopt : plat::SettingsKey::Open(place_.path);
    wasThere = key && key->Delete(plat::FromNarrow(identifier_));
    return error;
}
