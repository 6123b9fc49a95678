// What scripts' file systems ask of the host.
#pragma once

#include "engine/vm/context/shell_messages.h"

// A file to open or to save. Answer 0: chosen; others are codes of the message set "PKG".
struct ShellFileSelectionBox : ShellMessage {
    ShellFileSelectionBox() : ShellMessage(ShellMessageKind::FileSelection) {}
    bool saves = false;
    std::string origin; // who asks, as ScriptAsker::ToString gives it
    std::string title;
    std::string filter; // "Text=*.txt/All=*.*"
    std::string defaultExtension;
    std::string fileName; // in UTF-8; on the answer the chosen file as it is named on disk
};

// Whether a script may use a real folder. Answer 0: yes. Hosts offer only folders that IsMountableFolder
// allows.
struct ShellMountConfirm : ShellMessage {
    ShellMountConfirm() : ShellMessage(ShellMessageKind::MountConfirm) {}
    std::string label;  // what for
    std::string origin; // who asks, as ScriptAsker::ToString gives it
    std::string mountPoint;
    std::string folder;      // on disk; the user may choose another one
    bool asksNoMore = false; // the user's wish for the next time
};
