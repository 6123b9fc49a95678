// Deflates many buffers on all cores and hands them over in their order.
#pragma once

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

class ParallelDeflater {
public:
    // Frees every buffer as soon as it is packed.
    explicit ParallelDeflater(std::vector<std::string>& buffers);
    ~ParallelDeflater();

    // Waits for the packed form of one buffer; no value when it failed.
    std::optional<std::string> Take(size_t index);

private:
    struct Result {
        bool ready = false;
        std::optional<std::string> packed;
    };

    void Work();

    std::vector<std::string>& buffers_;
    std::atomic<size_t> next_ = 0;
    std::mutex mutex_;
    std::condition_variable finished_;
    std::vector<Result> results_;
    std::vector<std::jthread> threads_;
};
