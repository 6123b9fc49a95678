// The user wants to leave an application: what he has done before comes first. Then its script is asked, or
// at least gets what was typed last, and he may give up waiting for it.
#pragma once

#include <QElapsedTimer>
#include <QTimer>
#include <atomic>
#include <functional>
#include <memory>

class DeviceShell;
class OzrContext;

class CloseQuestion {
public:
    CloseQuestion(DeviceShell& shell, OzrContext& context) : shell_(shell), context_(context) {
        look_.callOnTimeout([this] { LookAtInput(false); });
    }

    // The wish takes its place behind the keys and taps that came before. The last one counts.
    void AfterInput(std::function<void()> wish);
    // False: there is nobody to ask, or the user has given up.
    bool Ask();
    // The next step comes when the script has dealt with the last entry, or the user has given up, unless
    // another one is asked for meanwhile.
    void FinishEntry(std::function<void()> next);
    bool IsOverdue() const;
    void Forget() { oldest_.reset(); } // another application starts

private:
    void LookAtInput(bool isLate);
    bool IsOpen() const { return oldest_ && !oldest_->isAnswered; }

    DeviceShell& shell_;
    OzrContext& context_;
    std::function<void()> wish_; // that waits
    QTimer look_;
    QElapsedTimer sinceWish_, sinceWork_;

    struct Question {
        std::atomic<bool> isAnswered = false;
        int wishes = 0; // for what comes next: the last one counts
    };
    std::shared_ptr<Question> oldest_; // that the script has not answered, if any
};
