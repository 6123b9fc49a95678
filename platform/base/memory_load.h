#pragma once

namespace plat {

// How much of the machine's memory is in use; 0 when the system does not tell.
int MemoryLoadPercent();

} // namespace plat
