#include "engine/net/url/host_and_port.h"

#include "platform/base/text/number_text.h"

#include <algorithm>

void HostAndPort::Parse(std::string_view text) {
    if (text.empty()) return;
    const size_t colon = std::min(text.find(':'), text.size());
    port = colon < text.size() ? plat::ParseInt(text.substr(colon + 1)) : 0;
    host = text.substr(0, colon);
}

std::string HostAndPort::ToString() const {
    const bool isIpV6 = host.find(':') != host.npos;
    const std::string name = isIpV6 ? '[' + host + ']' : host;
    return port == 80 || port == 0 ? name : name + ':' + std::to_string(port);
}

bool IsNumericHost(std::string_view host) {
    return host.find_first_not_of("0123456789.") == host.npos;
}
