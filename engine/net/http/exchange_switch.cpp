#include "engine/net/http/exchange_switch.h"

#include <utility>

ExchangeSwitch::Begun ExchangeSwitch::Begin() {
    const std::lock_guard guard(lock_);
    if (isCancelled_) return Begun::Cancelled;
    abort_.Reset();
    isBusy_ = true;
    isLate_ = false;
    return std::exchange(startsAnew_, false) ? Begun::Anew : Begun::Normally;
}

bool ExchangeSwitch::End() {
    const std::lock_guard guard(lock_);
    isBusy_ = false;
    isConnected = false;
    return isLate_;
}

void ExchangeSwitch::Abort() {
    if (isBusy_) abort_.Set();
}

void ExchangeSwitch::Disconnect() {
    const std::lock_guard guard(lock_);
    Abort();
}

void ExchangeSwitch::GiveUp() {
    const std::lock_guard guard(lock_);
    isLate_ = true;
    Abort();
}

void ExchangeSwitch::Cancel() {
    const std::lock_guard guard(lock_);
    isCancelled_ = true;
    abort_.Set();
}

void ExchangeSwitch::StartAnew() {
    const std::lock_guard guard(lock_);
    startsAnew_ = true;
    Abort();
}
