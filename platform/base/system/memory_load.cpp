#include "platform/base/system/memory_load.h"

#include <fstream>
#include <limits>
#include <new>
#include <string>

namespace {

struct Kilobytes {
    size_t total = 0, available = 0;
};

Kilobytes ReadMemory() {
    std::ifstream file("/proc/meminfo");
    Kilobytes memory;
    std::string name;
    size_t amount = 0;
    while (file >> name >> amount) {
        if (name == "MemTotal:") memory.total = amount;
        if (name == "MemAvailable:") memory.available = amount;
        file.ignore(std::numeric_limits<std::streamsize>::max(), '\n');
    }
    return memory;
}

} // namespace

int plat::MemoryLoadPercent() {
    const auto [total, available] = ReadMemory();
    return total > 0 ? static_cast<int>(100 * (total - available) / total) : 0;
}

size_t plat::AvailableMemoryBytes() {
    const auto [total, available] = ReadMemory();
    return total > 0 ? available * 1024 : std::numeric_limits<size_t>::max();
}

void plat::MemoryWatch::Check() {
    constexpr size_t leastShare = 20; // of all memory
    const auto [total, available] = ReadMemory();
    if (available < total / leastShare) throw std::bad_alloc();
}
