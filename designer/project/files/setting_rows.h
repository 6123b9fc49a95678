// Settings as they stand in files. One table of rows, bound to a record, serves reader and writer.
#pragma once

#include "designer/project/files/stored_text.h"
#include "designer/project/model/project_settings.h"

#include <functional>

// A value and its text.
struct SettingField {
    std::function<QString()> get;
    std::function<void(const QString&)> set;
};
struct SettingAttribute {
    const char* name; // null: the element's text
    SettingField field;
};
using SettingAttributes = std::vector<SettingAttribute>;

// An element that is repeated.
struct SettingList {
    std::function<void(StoredText&)> write;
    const char* element = nullptr;
    std::function<void(const StoredElement&)> take;
};

struct SettingRow {
    const char* element;
    SettingAttributes attributes{};
    std::vector<SettingRow> children{};
    SettingList list{}; // behind the children
};
using SettingRows = std::vector<SettingRow>;

SettingRows SideFileRows(ProjectSettings& settings);
SettingRow NamingRow(NamingRules& naming);
SettingRow PaletteRow(PaletteColors& palette);
SettingRows DeviceRows(PROFILESET& profile); // all but the fonts

void WriteRows(StoredText& text, const SettingRows& rows);
// What the file lacks stays as it is.
void ReadRows(const StoredElement& top, const SettingRows& rows);
