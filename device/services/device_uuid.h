// An identifier that the runtime makes once and keeps in the user's settings. With a key it is kept for one
// server alone, and encrypted.
#pragma once

#include "engine/classes/errors/rtm_errors.h"
#include "engine/net/url/script_origin.h"

#include <optional>

class DeviceUuid {
public:
    enum Error {
        None = 0,
        NoSettings = RtmErrors::NoSettings,
        WrongIdentifier = RtmErrors::WrongIdentifier,
        WrongKey = RtmErrors::WrongKey
    };

    DeviceUuid(std::string_view identifier, std::string_view key, const ScriptOrigin& origin);

    Error Get(std::string& uuid) const; // makes it when there is none
    Error Delete(bool& wasThere) const;

private:
    // Where it is kept, and the password for it; none: it is readable for all.
    struct Place {
        std::u16string path;
        std::string password;
    };
    static Place PlaceFor(const std::string& server, std::string_view key);
    Error Read(const Place& place, std::string& uuid) const; // empty when there is none
    Error Write(const std::string& uuid) const;
    Error Find(std::string& uuid) const;

    std::string identifier_;
    Place place_;
    std::optional<Place> former_; // of https applications
};

// Base64 of the text under triple DES, and back. Empty when that cannot be done.
std::string EncryptSettingValue(std::string_view text, std::string_view password);
std::string DecryptSettingValue(std::string_view text, std::string_view password);
