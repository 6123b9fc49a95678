// What objects of the class Runtime ask of the host, and what they hand over to it.
#pragma once

#include "engine/vm/context/shell_messages.h"
#include "platform/base/system/process.h"

// Whether a program may be started. Answer 0: yes; others are codes of the message set "PKG".
struct ShellExecConfirm : ShellMessage {
    ShellExecConfirm() : ShellMessage(ShellMessageKind::ExecConfirm) {}
    std::string origin;       // who asks, as ScriptAsker::ToString gives it
    std::string documentKind; // "txt"
    std::string program;
    std::string parameters;
    std::string watch;
};

// A started process. The host raises the object's event EndProcess when it ends.
struct ShellWatch : ShellMessage {
    ShellWatch() : ShellMessage(ShellMessageKind::Watch) {}
    std::shared_ptr<plat::Process> process;
    std::string watch;
    NodeRef<OzrObject> object;
};

// Whether a document, folder or link may be opened. Answer 0: yes.
struct ShellVerbConfirm : ShellMessage {
    ShellVerbConfirm() : ShellMessage(ShellMessageKind::VerbConfirm) {}
    std::string verb;   // "open", "edit", "explore" or "link"
    std::string target; // in UTF-8; documents and folders as they are named on disk
    int mode = 0;       // of the window, as the class's constants MODE_...

    // The host fills these in to keep a "yes" for the next time, as 1 under that name of the user's settings.
    std::string settingsKey, settingsName;
    bool remembers = false;
};
