// Standard output, which may be a file on a full disk. Lines go out many at once, yet whoever reads along
// sees each of them soon, also while the script waits.
#pragma once

#include <atomic>
#include <string_view>
#include <thread>

class StandardOutput {
public:
    void Print(std::string_view text);
    void Flush();

    // The first error, also one of what plug-ins have printed; 0: all is written.
    int Finish();

private:
    void Note(bool isDone);
    void FlushOften(const std::stop_token& stop);

    std::atomic<int> error_ = 0;
    std::jthread flusher_{[this](const std::stop_token& stop) { FlushOften(stop); }};
};
