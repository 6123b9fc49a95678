#include "engine/net/sockets/local_address.h"

#include "platform/base/text/number_text.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <netinet/in.h>

#include <cstdint>
#include <memory>
#include <optional>

namespace {

// Each part counts as one byte, so 256 is 0.
std::optional<uint32_t> ParseAddress(std::string_view text) {
    uint32_t address = 0;
    for (int part = 0; part < 4; ++part) {
        uint8_t byte = 0;
        for (; !text.empty() && text[0] >= '0' && text[0] <= '9'; text.remove_prefix(1))
            byte = static_cast<uint8_t>(byte * 10 + (text[0] - '0'));
        address = address << 8 | byte;
        if (text.empty() ? part < 3 : text[0] != '.') return std::nullopt;
        if (!text.empty()) text.remove_prefix(1);
    }
    return address;
}

uint32_t NumberOf(const sockaddr* address) {
    return ntohl(reinterpret_cast<const sockaddr_in*>(address)->sin_addr.s_addr);
}

} // namespace

bool IsInNetwork(const std::string& text, std::string_view network) {
    const size_t slash = network.find('/');
    in_addr address, start;
    if (slash == network.npos || inet_pton(AF_INET, text.c_str(), &address) != 1 ||
        inet_pton(AF_INET, std::string(network.substr(0, slash)).c_str(), &start) != 1)
        return false;
    const int bits = plat::ParseInt(network.substr(slash + 1));
    return bits > 0 && bits <= 32 && ntohl(address.s_addr ^ start.s_addr) >> (32 - bits) == 0;
}

bool IsLocalAddress(std::string_view text) {
    const std::optional<uint32_t> address = ParseAddress(text);
    ifaddrs* found = nullptr;
    if (!address || getifaddrs(&found) != 0) return false;
    const std::unique_ptr<ifaddrs, void (*)(ifaddrs*)> owner(found, freeifaddrs);
    for (const ifaddrs* entry = found; entry; entry = entry->ifa_next) {
        if (!entry->ifa_addr || !entry->ifa_netmask || entry->ifa_addr->sa_family != AF_INET) continue;
        const uint32_t mask = NumberOf(entry->ifa_netmask);
        if ((NumberOf(entry->ifa_addr) & mask) == (*address & mask)) return true;
    }
    return false;
}
