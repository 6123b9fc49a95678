// An identifier that the runtime makes once and keeps in the user's settings. With a key it is kept for one
// server alone, and encrypted.
#pragma once

#include "engine/net/url/ozr_url.h"

class DeviceUuid {
public:
    enum Error { None = 0, NoSettings = 18, WrongIdentifier = 26, WrongKey = 27 }; // of the message set "RTM"

    DeviceUuid(std::string_view identifier, std::string_view key, const OzrUrl& script);

    Error Get(std::string& uuid) const; // makes it when there is none
    Error Delete(bool& wasThere) const;

private:
    Error Read(std::string& uuid) const; // empty when there is none

    std::string identifier_, password_;
    std::u16string path_;
};

// Base64 of the text under triple DES, and back. Empty when that cannot be done.
std::string EncryptSettingValue(std::string_view text, std::string_view password);
std::string DecryptSettingValue(std::string_view text, std::string_view password);
