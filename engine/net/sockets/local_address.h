// In which networks a dotted address lies.
#pragma once

#include <string>
#include <string_view>

bool IsLocalAddress(std::string_view address); // one of this machine's own

// The network is written as "10.0.0.0/8".
bool IsInNetwork(const std::string& address, std::string_view network);
