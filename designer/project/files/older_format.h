// The files of the earlier designer, which are only ever read.
#pragma once

#include <QStringList>
#include <optional>
#include <string_view>

struct IniProject {
    QString name;
    QString startupScript;
    bool useStartupScript = false;
    QString targetServerUrl;
    QStringList dialogs, forms; // relative to the project's folder
};

// No value when the bytes are no project.
std::optional<IniProject> ReadIniProject(std::string_view bytes);

struct LinkFile {
    QStringList folders;
    bool isWhole = true;
};
LinkFile ReadLinkFile(std::string_view bytes);

// What a binary design holds, by its first bytes.
enum class LegacyDesign { Dialog, Form, Other, Damaged };
LegacyDesign KindOfLegacyDesign(std::string_view bytes);
