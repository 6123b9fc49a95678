// The user wants to close an application: its script is asked, and the user may give up waiting for an
// answer.
#pragma once

#include <QElapsedTimer>
#include <atomic>
#include <memory>

class DeviceShell;
class OzrContext;

class CloseQuestion {
public:
    // False: there is nobody to ask, or the user has given up.
    bool Ask(DeviceShell& shell, OzrContext& context);
    void Forget() { oldest_.reset(); } // another application starts

private:
    bool IsOpen() const { return oldest_ && !oldest_->isAnswered; }

    struct Question {
        QElapsedTimer age;
        std::atomic<bool> isAnswered = false;
    };
    std::shared_ptr<Question> oldest_; // that the script has not answered, if any
};
