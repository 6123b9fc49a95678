// The host of a context: takes its messages to the user interface and answers a few questions about that.
#pragma once

#include "engine/vm/context/shell_messages.h"

class OzrContext;
class OzrRun;

// A text that a script has evaluated, and that has ended with an error.
struct FailedEvaluation {
    std::string text;
    SourcePosition caller;
    SourcePosition error;
};

class OzrShell {
public:
    virtual ~OzrShell() = default;

    // Hands the message to the user-interface thread without waiting; called from every thread of the engine.
    // False: it could not be handed over, and the waiting object, if any, has been answered with "refused".
    virtual bool PostShellMessage(std::unique_ptr<ShellMessage> message) = 0;

    // Keeps the user interface alive, without input, until the run is over.
    virtual void WaitForRun(OzrRun& run);

    virtual OzrObject* GetWindowObject() { return nullptr; }    // whose window has the keyboard focus
    virtual OzrObject* GetCurrentObject() { return nullptr; }   // the active form or dialog
    virtual OzrObject* GetObjectAroundGap() { return nullptr; } // where a control that had the focus has gone
    virtual void OnObjectFocused(OzrObject&) {}
    virtual void OnObjectHiding(OzrObject&) {}
    virtual void AwaitUsersViews() {} // on the machine's thread: until they follow what he has caused
    virtual bool OnReset() { return true; }
    virtual void OnBeforeModalDialog() {}
    virtual int GetDpi() { return 96; }
    virtual void OnRequestState(int) {}
    virtual std::string GetBannerText() { return {}; }
    virtual void OnCleanup() {}
    virtual int GetDefaultFontSize() { return 0; }
    virtual void OnEvaluationFailed(FailedEvaluation) {} // on the machine's thread; the innermost comes first
    virtual void MakeWorkFolder() {}                     // when a script needs the first one
    virtual class HttpSessionRegistry* GetSessionRegistry() { return nullptr; }

    // Methods of the engine's classes that depend on the machine: Runtime's, and the global functions for
    // core dumps and synchronisation. No value: the host has none of that kind.
    virtual std::optional<bool> CallHostMethod(OzrObject& /*object*/, int /*method*/,
                                               std::span<OzrData> /*arguments*/, OzrData& /*result*/) {
        return {};
    }

    virtual bool SetText(std::string_view text) {
        text_ = text;
        return true;
    }
    const std::string& GetText() const { return text_; }

    std::string baseFolder; // a native path

    // Takes a message back to the frame that waits for its answer. It is dropped when the context is gone or
    // was cleaned up since.
    static void Answer(std::unique_ptr<ShellMessage> message);
    // The same with the answer of a user who closes the dialog. Messages without a waiting object just go.
    static void Refuse(std::unique_ptr<ShellMessage> message);

private:
    std::string text_;
};
