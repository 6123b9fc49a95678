// The one way to wait for a program or a script: windows paint and posted calls run, but the user can only
// cancel.
#pragma once

#include <QString>
#include <chrono>
#include <functional>

struct WaitOptions {
    QString subject;                             // the name of what runs, or the URL that is loaded
    std::chrono::milliseconds cancelAfter{2000}; // then a small window with Cancel appears
    bool keepsInput = false; // keys and clicks arrive afterwards, in order; else they are dropped
};

// The condition is asked after every event and every few milliseconds. False when the user cancelled.
bool WaitUntil(const std::function<bool()>& isDone, const WaitOptions& options);

// While this holds, timers and notices must leave the projects alone: somebody is in the middle of an
// operation.
bool IsWaiting();

// At once, or when the outermost wait has ended; never once the owner is gone.
void CallWhenNotWaiting(class QObject& owner, std::function<void()> call);

// The waiting pointer, as long as it lives.
class WaitCursor {
public:
    WaitCursor();
    ~WaitCursor();
    WaitCursor(const WaitCursor&) = delete;
    WaitCursor& operator=(const WaitCursor&) = delete;
};
