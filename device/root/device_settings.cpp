#include "device/root/device_settings.h"

#include "engine/net/url/ozr_url.h"
#include "engine/text/ignore_case.h"
#include "platform/base/files/settings.h"
#include "platform/base/text/codepage.h"

#include <QRegularExpression>
#include <algorithm>

namespace {

const std::u16string productKey = u"Software\\RURUDIZE\\yoxbrowser\\4.0\\";

std::optional<plat::SettingsKey> OpenKey(std::u16string_view subkey, bool creates = false) {
    return plat::SettingsKey::Open(DeviceSettings::KeyPath(subkey), creates);
}

std::optional<plat::SettingsKey> OpenMachineKey(std::u16string_view subkey) {
    return plat::SettingsKey::Open(DeviceSettings::KeyPath(subkey), false, plat::SettingsOwner::Machine);
}

std::string ServerIn(const std::optional<plat::SettingsKey>& login) {
    return login ? plat::ToNarrow(login->GetText(u"server").value_or(u"")) : std::string();
}

// Tells the user's choice from the defaults of a first start, which the machine's settings replace.
const std::u16string chosen = u"chosen";

std::u16string Decimal(int number) {
    return plat::WideFromUtf8(std::to_string(number));
}

bool IsKept(const std::string& url) {
    return !url.empty() && !url.starts_with("local:");
}

} // namespace

bool Bookmark::NamesAnotherAddress() const {
    static const QRegularExpression address(
        R"((?:\w+:[/\\]+|(?:[\w-]+\.)+(?!oz[arx]\b)[a-z]{2}|\d+\.\d+\.\d+\.\d)[\w.:/-]*)",
        QRegularExpression::UseUnicodePropertiesOption);
    const QString own = QString::fromStdU16String(plat::FromNarrow(url)).toLower(),
                  shown = QString::fromStdU16String(plat::FromNarrow(title))
                              .normalized(QString::NormalizationForm_KC)
                              .toLower();
    for (const QRegularExpressionMatch& match : address.globalMatch(shown)) {
        const bool isWhole = match.captured().contains(":/");
        QString named = (isWhole ? "" : own.section("//", 0, 0) + "//") + match.captured();
        if (!named.endsWith('/')) named += '/';
        if (named.endsWith("//") || !(own + '/').startsWith(named)) return true;
    }
    return false;
}

std::u16string DeviceSettings::KeyPath(std::u16string_view subkey) {
    return productKey + u"Settings\\" + std::u16string(subkey);
}

std::optional<int> DeviceSettings::MachineSwitch(std::u16string_view name) {
    const auto key = plat::SettingsKey::Open(productKey + u"PROPER", false, plat::SettingsOwner::Machine);
    return key ? key->GetNumber(name) : std::nullopt;
}

void DeviceSettings::Load(const std::string& dataFolder) {
    server_ = ServerIn(OpenKey(u"Login"));
    if (server_.empty()) server_ = ServerIn(OpenMachineKey(u"Login"));
    for (const auto& marks : {OpenMachineKey(u"Bookmark"), OpenKey(u"Bookmark")})
        for (const std::u16string& url : marks ? marks->Names() : std::vector<std::u16string>())
            LoadBookmark({plat::ToNarrow(url), plat::ToNarrow(marks->GetText(url).value_or(u""))});
    const auto cache = OpenKey(u"Cache");
    if (cache && !cache->Names().empty()) // else its first start was cut off
        ReadCache(*cache);
    else if (WriteCache(dataFolder, false)) {
        OpenKey(u"Login", true);
        OpenKey(u"Bookmark", true);
    }
    const bool isChosen =
        !usesCache || cacheSize != 0 || (cache && cache->GetNumber(chosen).value_or(0) != 0);
    if (const auto everybodys = isChosen ? std::nullopt : OpenMachineKey(u"Cache")) ReadCache(*everybodys);
}

void DeviceSettings::LoadBookmark(Bookmark mark) {
    const auto known = Find(mark.url);
    if (known == bookmarks_.end())
        bookmarks_.push_back(std::move(mark));
    else if (!mark.title.empty())
        known->title = std::move(mark.title);
}

void DeviceSettings::ReadCache(const plat::SettingsKey& key) {
    usesCache = key.GetNumber(u"cache").value_or(0) != 0;
    if (key.GetNumber(u"limit").value_or(0) != 0) cacheSize = std::max(key.GetNumber(u"size").value_or(0), 0);
}

bool DeviceSettings::WriteCache(const std::string& folder, bool isChosen) const {
    auto key = OpenKey(u"Cache", true);
    return key && key->SetAll({{u"cache", Decimal(1)},
                               {u"size", Decimal(cacheSize)},
                               {u"limit", Decimal(cacheSize > 0)},
                               {u"path", plat::WideFromUtf8(folder)},
                               {chosen, Decimal(isChosen)}});
}

std::vector<Bookmark> DeviceSettings::GetBookmarks() const {
    const std::lock_guard guard(mutex_);
    return bookmarks_;
}

std::vector<Bookmark>::iterator DeviceSettings::Find(const std::string& url) {
    const OzrUrl wanted(url);
    return std::ranges::find_if(bookmarks_, [&](const Bookmark& each) {
        const OzrUrl known(each.url);
        return known.GetPort() == wanted.GetPort() && EqualsIgnoreCase(known.GetHost(), wanted.GetHost()) &&
               known.GetPath() == wanted.GetPath();
    });
}

bool DeviceSettings::AddBookmark(const std::string& url, const std::string& title) {
    const std::lock_guard guard(mutex_);
    auto found = Find(url);
    if (found == bookmarks_.end())
        found = bookmarks_.insert(found, {url, title});
    else if (title.empty() || std::exchange(found->title, title) == title)
        return true;
    if (!IsKept(found->url)) return true;
    auto key = OpenKey(u"Bookmark", true);
    return key && key->Set(plat::FromNarrow(found->url), plat::FromNarrow(title));
}

bool DeviceSettings::RemoveBookmark(const std::string& url) {
    const std::lock_guard guard(mutex_);
    const auto found = Find(url);
    if (found == bookmarks_.end()) return true;
    const std::u16string name = plat::FromNarrow(found->url);
    bookmarks_.erase(found);
    auto key = OpenKey(u"Bookmark");
    return !key || !key->Get(name) || key->Delete(name);
}
