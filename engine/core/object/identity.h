// Numbers that stand for nodes, frames and symbol tables wherever one is printed, parsed or remembered.
#pragma once

#include <atomic>
#include <cstdint>

class IdentityNumber {
public:
    // Given when first asked for; never 0 and never given twice.
    uint32_t Get() const {
        const uint32_t known = number_.load(std::memory_order_relaxed);
        return known ? known : Give();
    }
    // 0 when nobody has asked yet.
    uint32_t Known() const { return number_.load(std::memory_order_relaxed); }

private:
    uint32_t Give() const {
        static std::atomic<uint32_t> last{0x1000};
        uint32_t none = 0;
        const uint32_t next = last.fetch_add(1, std::memory_order_relaxed) + 1;
        return number_.compare_exchange_strong(none, next) ? next : none;
    }

    mutable std::atomic<uint32_t> number_{0};
};
