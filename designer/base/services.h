// What the frame hands to every room. All of it outlives the rooms and belongs to the window thread.
#pragma once

#include <QString>

class Commands;
class DocumentArea;
class Extensions;
class IHelp;
class IOutput;
class IPanes;
class IStatusBar;
class QWidget;
struct DesignerSettings;

// Folders have no "/" at their end.
struct Places {
    QString programFolder;
    QString workFolder; // private, and removed at the exit
    QString dataFolder;
    QString cvsPasswordFile;
    QString userName;
    QString computerName;
};

constexpr const char* designerName = "yoxdesigner";
constexpr const char* designerVersion = "4.1.0.0";
constexpr const char* designerVersionKey = "04.01.00.00"; // compares as text

struct Services {
    QWidget& window; // a parent for dialogs
    Commands& commands;
    DesignerSettings& settings;
    IOutput& output;
    IStatusBar& status;
    IHelp& help;
    IPanes& panes;
    DocumentArea& documents;
    const Extensions& extensions;
    const Places& places;
};
