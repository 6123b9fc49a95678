// The settings store: named values under key paths, in one file for each user and one for the whole machine.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace plat {

using SettingBytes = std::vector<unsigned char>;
using Setting = std::variant<std::u16string, uint32_t, SettingBytes>;

// The machine's file is read by everybody and written by an administrator only.
enum class SettingsOwner { User, Machine };

// One key, such as u"Software\\Maker\\Program\\Settings". Paths and names are found in any letter case. Every
// call reads or changes the file itself, locked against other threads and processes.
class SettingsKey {
public:
    // No value when the key is missing and shall not be created, or cannot be.
    static std::optional<SettingsKey> Open(std::u16string_view path, bool create = false,
                                           SettingsOwner owner = SettingsOwner::User);

    // The key with everything below it; false when there is none or the file cannot be written.
    static bool DeleteTree(std::u16string_view path, SettingsOwner owner = SettingsOwner::User);

    std::optional<Setting> Get(std::u16string_view name) const;
    std::optional<std::u16string> GetText(std::u16string_view name) const;
    std::optional<int32_t> GetNumber(std::u16string_view name) const; // a number, or one written as text

    bool Set(std::u16string_view name, const Setting& value);
    bool SetAll(const std::vector<std::pair<std::u16string, Setting>>& values); // one write for all
    bool Delete(std::u16string_view name);

    std::vector<std::u16string> Names() const; // in the order in which they were first set

private:
    SettingsKey(std::u16string path, SettingsOwner owner) : path_(std::move(path)), owner_(owner) {}

    std::u16string path_;
    SettingsOwner owner_;
};

// Where the files lie. The variable YOX_SETTINGS_FOLDER moves both into one folder, for tests.
std::string SettingsFileName(SettingsOwner owner);

} // namespace plat
