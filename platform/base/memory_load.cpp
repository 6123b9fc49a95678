#include "platform/base/memory_load.h"

#include <fstream>
#include <limits>
#include <string>

int plat::MemoryLoadPercent() {
    std::ifstream file("/proc/meminfo");
    double total = 0, available = 0, kilobytes = 0;
    std::string name;
    while (file >> name >> kilobytes) {
        if (name == "MemTotal:") total = kilobytes;
        if (name == "MemAvailable:") available = kilobytes;
        file.ignore(std::numeric_limits<std::streamsize>::max(), '\n');
    }
    return total > 0 ? static_cast<int>(100 * (total - available) / total) : 0;
}
