// What a host tells the scripts of a context: values of the system, folders, screen settings.
#pragma once

#include "engine/core/value/ozr_data.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace HostValue {
enum : int {
    System = 1,
    SystemVersion,
    HostName,
    Client,
    ClientVersion,
    Model,
    Platform,
    DeviceId,
    LanguageId,
    Last = LanguageId
};
}

class HostFacts {
public:
    // What the system object tells scripts, by HostValue.
    bool GetHostValue(int number, OzrData& value) const;
    bool SetHostValue(int number, const OzrData& value);

    // Paths of the application, with "/", lie below the root folder.
    bool SetWorkFolder(std::string folder); // native; makes it with its parts
    const std::string& GetWorkFolder() const { return workFolder_; }
    std::string GetRootFolder() const;
    // Native; none: outside, or no folder.
    std::optional<std::string> MapVirtualPath(std::string_view path) const;

    // Screen settings that a host offers.
    struct Profile {
        bool isDefault = false, isPreview = false;
        std::string name, text;
    };
    void AddProfile(Profile profile) { profiles_.push_back(std::move(profile)); }
    bool SelectProfile(std::optional<std::string_view> name);
    const Profile* FindProfile(std::string_view name) const;
    const Profile* SelectedProfile() const { return selectedProfile_; }

protected:
    ~HostFacts() = default;

private:
    std::array<OzrData, HostValue::Last + 1> values_;
    std::string workFolder_;
    std::vector<Profile> profiles_;
    const Profile* selectedProfile_ = nullptr;
};
