// How the C library deals with memory that is given back.
#pragma once

namespace plat {

// Large blocks stay with the process for the next ones. Getting each anew from the system costs a programme
// that works with long lists a fifth of its time. To be called first in a programme that runs scripts.
void KeepFreedMemory();

} // namespace plat
