#include "engine/vm/context/host_facts.h"

#include "engine/text/ignore_case.h"
#include "platform/base/files/file_names.h"
#include "platform/base/files/real_place.h"

#include <algorithm>
#include <filesystem>
#include <functional>

namespace fs = std::filesystem;

std::string HostFacts::GetRootFolder() const {
    return workFolder_.empty() ? std::string() : workFolder_ + "/root";
}

bool HostFacts::SetWorkFolder(std::string folder) {
    while (folder.size() > 1 && folder.back() == '/') folder.pop_back();
    workFolder_ = std::move(folder);
    std::error_code error;
    fs::create_directories(GetRootFolder() + "/temp", error);
    return !workFolder_.empty() && !error;
}

namespace {

// "a/./b/../c" gives "a/c"; a path that leads out of the root is the root itself.
std::string WithoutDots(std::string_view path) {
    std::vector<std::string_view> parts;
    while (!path.empty()) {
        const size_t slash = std::min(path.find('/'), path.size());
        const std::string_view part = path.substr(0, slash);
        path.remove_prefix(std::min(slash + 1, path.size()));
        if (part == "..") {
            if (parts.empty()) return {};
            parts.pop_back();
        } else if (!part.empty() && part != ".") {
            parts.push_back(part);
        }
    }
    std::string clean;
    for (const std::string_view part : parts) clean.append("/").append(part);
    return clean;
}

} // namespace

// Links may lead anywhere, so the place that they lead to counts.
std::optional<std::string> HostFacts::MapVirtualPath(std::string_view path) const {
    if (workFolder_.empty() || path.find('\0') != std::string_view::npos) return {};
    const std::string root = GetRootFolder();
    const std::string inner = plat::DiskName("/" + std::string(path)); // "\" becomes "/"
    const std::string mapped = plat::SpellAsOnDisk(root + WithoutDots(inner));
    return plat::LeadsIntoFolder(mapped, root) ? std::optional(mapped) : std::nullopt;
}

namespace {

bool Matches(const HostFacts::Profile& profile, std::string_view name) {
    return (profile.isPreview && EqualsIgnoreCase(name, "[preview]")) || EqualsIgnoreCase(profile.name, name);
}

} // namespace

const HostFacts::Profile* HostFacts::FindProfile(std::string_view name) const {
    for (const Profile& each : profiles_)
        if (Matches(each, name)) return &each;
    return nullptr;
}

// Without a match the default one serves, or else the one for previews.
bool HostFacts::SelectProfile(std::optional<std::string_view> name) {
    selectedProfile_ = name ? FindProfile(*name) : nullptr;
    for (const auto mark : {&Profile::isDefault, &Profile::isPreview}) {
        if (selectedProfile_) break;
        const auto found = std::find_if(profiles_.begin(), profiles_.end(), std::mem_fn(mark));
        if (found != profiles_.end()) selectedProfile_ = &*found;
    }
    return selectedProfile_ != nullptr;
}

namespace {

bool IsNumber(int hostValue) {
    return hostValue == HostValue::SystemVersion || hostValue == HostValue::ClientVersion ||
           hostValue == HostValue::LanguageId;
}

} // namespace

bool HostFacts::GetHostValue(int number, OzrData& value) const {
    if (number < 1 || number > HostValue::Last) return false;
    value = values_[static_cast<size_t>(number)];
    if (value.IsUndefined()) IsNumber(number) ? value.SetInteger(0) : value.SetString({});
    return true;
}

bool HostFacts::SetHostValue(int number, const OzrData& value) {
    if (number < 1 || number > HostValue::Last) return false;
    OzrData& stored = values_[static_cast<size_t>(number)];
    IsNumber(number) ? stored.SetNumber(value.ToDouble()) : stored.SetString(value.GetText());
    return true;
}
