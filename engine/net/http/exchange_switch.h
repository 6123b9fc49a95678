// Ends what a session sends, from any thread.
#pragma once

#include "platform/base/system/stop_signal.h"

#include <atomic>
#include <mutex>

class ExchangeSwitch {
public:
    enum class Begun { Cancelled, Normally, Anew };

    // On the session's own thread, around each exchange.
    Begun Begin();
    bool End(); // true: it was given up, as it took too long

    void Disconnect();
    void GiveUp();
    void Cancel();    // also every later exchange
    void StartAnew(); // the next one is told to

    const plat::StopSignal* Signal() const { return &abort_; }

    std::atomic<bool> isConnected = false;

private:
    void Abort();

    std::mutex lock_;
    plat::StopSignal abort_;
    bool isBusy_ = false, isLate_ = false, isCancelled_ = false, startsAnew_ = false;
};
