// How the C library gets memory from the system, and deals with what is given back.
#pragma once

namespace plat {

// Large blocks stay with the process for the next ones. Getting each anew from the system costs a programme
// that works with long lists a fifth of its time.
//
// What a programme needs beyond its first megabytes comes in large pages: one that makes many objects would
// wait for small ones half of its time. To be called first in a programme that runs scripts.
void KeepFreedMemory();

} // namespace plat
