// A signal that ends blocking calls: waits, polls and reads also watch it.
#pragma once

#include <chrono>

namespace plat {

class StopSignal {
public:
    StopSignal();
    ~StopSignal();
    StopSignal(const StopSignal&) = delete;
    StopSignal& operator=(const StopSignal&) = delete;

    void Set();
    void Reset();
    bool IsSet() const;

    // Becomes readable when the signal is set; for poll().
    int Descriptor() const { return descriptor_; }

    // True when the signal came within the time.
    bool WaitFor(std::chrono::milliseconds time) const;

private:
    int descriptor_;
};

} // namespace plat
