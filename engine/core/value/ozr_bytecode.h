// Compiled code as values hold it: the bytes, shared by count, and what the machine made of them.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <string>

// The machine's own form of the code; it lives as long as the code does.
class IPreparedCode {
public:
    virtual ~IPreparedCode() = default;
};

class OzrBytecode {
public:
    explicit OzrBytecode(std::string code) : bytes(std::move(code)) {}

    void AddRef() { count_.fetch_add(1, std::memory_order_relaxed); }
    void Release() {
        if (count_.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
    }

    // Made at the first run; `make` runs once, whatever thread comes first.
    template <class Make>
    IPreparedCode& Prepared(Make make) {
        std::call_once(once_, [&] { prepared_ = make(*this); });
        return *prepared_;
    }

    const std::string bytes;

private:
    ~OzrBytecode() = default;

    std::atomic<uint32_t> count_{1};
    std::once_flag once_;
    std::unique_ptr<IPreparedCode> prepared_;
};
