// Whether a dotted address lies in one of this machine's own networks.
#pragma once

#include <string_view>

bool IsLocalAddress(std::string_view address);
