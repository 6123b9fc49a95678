// Forms need X on desktops of Wayland, too: only there can keys wait before the input method (ime_turn.h),
// windows come to the front, and sizes be known before a window shows. While this lives, a QApplication asks
// for X first; programs that are started later choose for themselves.
#pragma once

struct _XDisplay;

namespace plat {

class PlatformChoice {
public:
    PlatformChoice();
    ~PlatformChoice();
    PlatformChoice(const PlatformChoice&) = delete;
    PlatformChoice& operator=(const PlatformChoice&) = delete;

private:
    _XDisplay* const server_; // until Qt has its own: some servers of X end with their last program
    const bool isOurs_, namesInputMethod_;
};

} // namespace plat
