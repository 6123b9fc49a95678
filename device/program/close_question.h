// The user wants to close an application: its script is asked, or at least gets what was typed last, and the
// user may give up waiting for it.
#pragma once

#include <QElapsedTimer>
#include <atomic>
#include <functional>
#include <memory>

class DeviceShell;
class OzrContext;

class CloseQuestion {
public:
    // False: there is nobody to ask, or the user has given up.
    bool Ask(DeviceShell& shell, OzrContext& context);
    // The next step comes when the script has dealt with the last entry, unless another one is asked for
    // meanwhile. False: there is none, or the user has given up.
    bool FinishEntry(DeviceShell& shell, OzrContext& context, std::function<void()> next);
    bool IsOverdue() const;
    bool IsOpen() const { return oldest_ && !oldest_->isAnswered; }
    void Forget() { oldest_.reset(); } // another application starts

    QElapsedTimer sinceWish;

private:
    void Begin();

    struct Question {
        QElapsedTimer age;
        std::atomic<bool> isAnswered = false;
        int wishes = 0; // for what comes next: the last one counts
    };
    std::shared_ptr<Question> oldest_; // that the script has not answered, if any
};
