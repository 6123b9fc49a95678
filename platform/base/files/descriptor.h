// Ownership of file descriptors, writing to them, and waiting for them without missing a stop signal.
#pragma once

#include <chrono>
#include <initializer_list>
#include <optional>
#include <string_view>
#include <utility>

namespace plat {

class StopSignal;

class Descriptor {
public:
    explicit Descriptor(int number = -1) : number_(number) {}
    ~Descriptor() { Close(); }
    Descriptor(Descriptor&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
    Descriptor& operator=(Descriptor&& other) noexcept;

    int Get() const { return number_; }
    explicit operator bool() const { return number_ >= 0; }
    void Close();

private:
    int number_;
};

[[nodiscard]] bool WriteAll(int descriptor, std::string_view bytes); // false: errno says why

// Whether the other end of a local connection belongs to the same user.
bool IsSameUser(int socket);

enum class WaitResult { Ready, TimedOut, Stopped };

// Waits until the descriptor is ready for the poll events (an error or a hang-up counts as ready), one of the
// signals is set, or the time is over; without a time it waits as long as it takes. Null signals are skipped.
WaitResult WaitFor(int descriptor, short events, std::optional<std::chrono::milliseconds> time,
                   std::initializer_list<const StopSignal*> signals = {});

} // namespace plat
