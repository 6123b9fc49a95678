#include "device/root/device_settings.h"

#include "engine/net/url/ozr_url.h"
#include "engine/text/ignore_case.h"
#include "platform/base/files/settings.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

const std::u16string productKey = u"Software\\RURUDIZE\\yoxbrowser\\4.0\\";

std::optional<plat::SettingsKey> OpenKey(std::u16string_view subkey, bool creates = false) {
    return plat::SettingsKey::Open(DeviceSettings::KeyPath(subkey), creates);
}

std::u16string Decimal(int number) {
    return plat::WideFromUtf8(std::to_string(number));
}

bool IsKept(const std::string& url) {
    return !url.empty() && !url.starts_with("local:");
}

} // namespace

std::u16string DeviceSettings::KeyPath(std::u16string_view subkey) {
    return productKey + u"Settings\\" + std::u16string(subkey);
}

std::optional<int> DeviceSettings::MachineSwitch(std::u16string_view name) {
    const auto key = plat::SettingsKey::Open(productKey + u"PROPER", false, plat::SettingsOwner::Machine);
    return key ? key->GetNumber(name) : std::nullopt;
}

void DeviceSettings::Load(const std::string& dataFolder) {
    if (const auto login = OpenKey(u"Login"))
        server_ = plat::ToNarrow(login->GetText(u"server").value_or(u""));
    if (const auto marks = OpenKey(u"Bookmark"))
        for (const std::u16string& url : marks->Names())
            bookmarks_.push_back({plat::ToNarrow(url), plat::ToNarrow(marks->GetText(url).value_or(u""))});
    if (const auto cache = OpenKey(u"Cache")) {
        usesCache = cache->GetNumber(u"cache").value_or(0) != 0;
        if (cache->GetNumber(u"limit").value_or(0) != 0)
            cacheSize = std::max(cache->GetNumber(u"size").value_or(0), 0);
    } else if (SaveCache(dataFolder)) {
        OpenKey(u"Login", true);
        OpenKey(u"Bookmark", true);
    }
}

bool DeviceSettings::SaveCache(const std::string& folder) const {
    auto key = OpenKey(u"Cache", true);
    return key && key->SetAll({{u"cache", Decimal(1)},
                               {u"size", Decimal(cacheSize)},
                               {u"limit", Decimal(cacheSize > 0)},
                               {u"path", plat::WideFromUtf8(folder)}});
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
