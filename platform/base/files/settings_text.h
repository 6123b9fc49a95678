// The settings file as text that a person can read and edit.
//
//     [Software\Maker\Program]
//     "title" = "a text with \"quotes\", \\ and \n"
//     "width" = 200
//     "icon" = hex 00ff10
#pragma once

#include "platform/base/files/settings.h"
#include "platform/base/text/letter_case.h"

#include <map>

namespace plat {

struct SettingsRecord {
    std::vector<std::pair<std::u16string, Setting>> values;
    std::vector<std::string> otherLines; // comments, and what a person mistyped: kept as they are

    const Setting* Find(std::u16string_view name) const;
    void Set(std::u16string_view name, Setting value);
    bool Erase(std::u16string_view name); // false: there was none
};

struct LessPath {
    bool operator()(const std::u16string& a, const std::u16string& b) const { return LessInAnyCase(a, b); }
};

using SettingsRecords = std::map<std::u16string, SettingsRecord, LessPath>;

SettingsRecords ParseSettings(std::string_view text);
std::string FormatSettings(const SettingsRecords& records);

} // namespace plat
