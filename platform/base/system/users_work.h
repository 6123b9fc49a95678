// Whether what this thread does now answers the user's last key, tap or answer. Events and messages take the
// cause along. All else comes unasked: from a timer, a program that has ended, a server's answer.
#pragma once

#include <memory>
#include <utility>

namespace plat {

class UsersWork {
public:
    using Cause = std::shared_ptr<const bool>; // lives until all is done that has come of it; null: none

    explicit UsersWork(Cause cause) : before_(std::exchange(now_, std::move(cause))) {}
    explicit UsersWork(bool isHis) : UsersWork(isHis ? NewCause() : Cause()) {}
    ~UsersWork() { now_ = std::move(before_); }
    UsersWork(const UsersWork&) = delete;
    UsersWork& operator=(const UsersWork&) = delete;

    static bool IsNow() { return now_ != nullptr; }
    static const Cause& Now() { return now_; }
    static Cause NewCause() { return std::make_shared<const bool>(true); }
    static void GoOnFor(Cause cause) { now_ = std::move(cause); } // until this scope ends

private:
    static inline thread_local Cause now_;
    Cause before_;
};

} // namespace plat
