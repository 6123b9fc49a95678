// Everything that a project's two files say apart from its name and its tree.
#pragma once

#include "designer/script/classes/naming_rules.h"
#include "engine/lang/device_bars.h"

#include <QString>
#include <array>
#include <cstdint>
#include <vector>

struct USERTOOL;

// A device's screen, bars and fonts.
struct PROFILESET {
    QString name;
    OsType osType = OsType::WindowsCE;
    int verticalWidth = 64, verticalHeight = 64;
    int horizontalWidth = 64, horizontalHeight = 64;
    bool changeable = false;
    bool initialHorizontal = false;
    int menuMode = 15;
    int commandBarHeight = 26;
    QString standardFont, fixedFont;

    bool operator==(const PROFILESET&) const = default;
};

// What an archive's manifest says about it.
struct ArchiveInformation {
    QString description, company, copyright, archiveVersion, scriptVersion, comment, version;

    bool operator==(const ArchiveInformation&) const = default;
};

// An archive whose classes the project uses. Rebuilding the class model fills "loaded" and the information.
struct ARCREFERENCE {
    QString url;
    bool use = true;
    bool loaded = false;
    ArchiveInformation information{};

    bool operator==(const ARCREFERENCE&) const = default;
};

// How the project was last packed.
struct PackingSettings {
    QString path;
    QString key;
    int encryptionLevel = 0;
    bool stripComments = false;

    bool operator==(const PackingSettings&) const = default;
};

// One of the user's tools, whose list changes with no regard to projects.
struct PreTestTool {
    int no = 0;
    QString name{}, command{}; // empty in older files

    void TakeNameFrom(const std::vector<USERTOOL>& tools); // if it has none yet
    int PlaceIn(const std::vector<USERTOOL>& tools) const; // -1: it has gone
    bool operator==(const PreTestTool&) const = default;
};

using PaletteColors = std::array<uint32_t, 116>; // as RRGGBB
const PaletteColors& DefaultPalette();

struct ProjectSettings {
    ProjectSettings(); // those of a new project

    NamingRules naming; // alone in the project file; all else is the user's own
    bool useStartupScript = false;
    QString startupScript;
    QString importScript;
    QString targetServerUrl;
    bool useVersioning = true;
    bool filePreview = true;
    std::vector<PreTestTool> preTestTools;
    PaletteColors palette = DefaultPalette();
    std::vector<ARCREFERENCE> references;
    PackingSettings packing;
    ArchiveInformation information;
    QString projectReference;
    int securityLevel = 2;
    bool useProfile = false;
    PROFILESET profile;
    uint16_t compatibleVersion = 0x452;
    bool compatibleMode = false;
    unsigned objectWarningThreshold = 0;
    unsigned scrollBarSize = 16;
    double horizontalScale = 1, verticalScale = 1, fontScale = 1;
};
