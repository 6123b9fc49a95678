// What the engine asks or tells its host's user interface. The receiver owns the message; one with a waiting
// object must be answered, whatever its kind (OzrShell::Answer, OzrShell::Refuse).
#pragma once

#include "engine/core/object/ozr_object.h"

#include <memory>

enum class ShellMessageKind {
    Error = 1,
    Sync = 2,
    Status = 3,
    MessageBox = 4,
    Exit = 5,
    Password = 6,
    NopLoop = 7,
    OpenUrl = 21,
    Popup = 27,
    Watch = 28,
    CacheSetup = 29,
    FileSelection = 30,
    ExecConfirm = 31,
    MountConfirm = 40,
    Call = 100,
    VerbConfirm = 101,
    Timer = 102,
};

class ShellMessage {
public:
    explicit ShellMessage(ShellMessageKind messageKind) : kind(messageKind) {}
    virtual ~ShellMessage() = default;

    const ShellMessageKind kind;
    uint32_t contextNumber =
        0;                   // of the sender; never used again, so answers of a dead context are recognised
    uint32_t generation = 0; // of the sender, which grows with every clean-up
    NodeRef<OzrObject> waiting; // the object that waits for an answer
    int answer = 0;
};

struct ShellError : ShellMessage {
    ShellError() : ShellMessage(ShellMessageKind::Error) {}
    int code = 0;
    std::string package; // "OZR"
    std::string text;    // the whole line
    std::string message; // the error's own text
    SourcePosition position;
};

struct ShellSync : ShellMessage {
    explicit ShellSync(int syncValue) : ShellMessage(ShellMessageKind::Sync), value(syncValue) {}
    int value;
};

struct ShellStatus : ShellMessage {
    enum Kind { Machine = 0, Request = 1, LocalData = 2, Compilation = 4, Script = 5 };
    enum Phase { Begin = 1, Paused = 2, End = 3 };
    ShellStatus(int statusKind, int statusPhase, int statusValue)
        : ShellMessage(ShellMessageKind::Status),
          status(statusKind),
          phase(statusPhase),
          value(statusValue) {}
    int status, phase, value;
};

// The answer says which button was pressed.
struct ShellMessageBox : ShellMessage {
    enum Style { Ok = 1, YesNo = 96, YesNoCancel = 98, Stop = 0x100, Question = 0x300, Exclamation = 0x400 };
    enum Button { OkPressed = 23, CancelPressed, YesPressed, NoPressed, RetryPressed };
    ShellMessageBox() : ShellMessage(ShellMessageKind::MessageBox) {}
    std::string text, title;
    int style = Ok;
};

struct ShellExit : ShellMessage {
    ShellExit() : ShellMessage(ShellMessageKind::Exit) {}
};

// A function that a script needs on the user-interface thread, where the receiver calls it without the
// context's lock. It goes uncalled only when the receiver ends.
struct ShellCall : ShellMessage {
    explicit ShellCall(std::function<void()> called)
        : ShellMessage(ShellMessageKind::Call), function(std::move(called)) {}
    std::function<void()> function;
};
