#include "tools/console/standard_output.h"

#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <mutex>

void StandardOutput::Print(std::string_view text) {
    Note(std::fwrite(text.data(), 1, text.size(), stdout) == text.size());
}

void StandardOutput::Flush() {
    Note(std::fflush(stdout) == 0);
}

int StandardOutput::Finish() {
    Flush();
    errno = EIO;
    Note(!std::ferror(stdout));
    return error_;
}

void StandardOutput::Note(bool isDone) {
    int none = 0;
    if (!isDone) error_.compare_exchange_strong(none, errno);
}

void StandardOutput::FlushOften(const std::stop_token& stop) {
    std::mutex mutex;
    std::condition_variable_any over;
    std::unique_lock guard(mutex);
    while (!over.wait_for(guard, stop, std::chrono::milliseconds(100), [&] { return stop.stop_requested(); }))
        Flush();
}
