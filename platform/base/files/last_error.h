#pragma once

#include <cerrno>
#include <system_error>

namespace plat {

// Why the system's last call has failed.
inline std::error_code LastError() {
    return {errno, std::generic_category()};
}

} // namespace plat
