// On Wayland, Qt first asks for its part for that, and prints an error where it is not installed. While this
// lives, a QApplication asks for X at once there; programs that are started later choose for themselves.
#pragma once

namespace plat {

class PlatformChoice {
public:
    PlatformChoice();
    ~PlatformChoice();
    PlatformChoice(const PlatformChoice&) = delete;
    PlatformChoice& operator=(const PlatformChoice&) = delete;

private:
    const bool isOurs_;
};

} // namespace plat
