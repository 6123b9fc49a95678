// The result of one try to move bytes over a connection that never blocks.
#pragma once

#include <cstddef>

struct IoStep {
    enum State { Done, Ended, NeedsRead, NeedsWrite, Failed };

    State state = Done;
    size_t count = 0; // bytes moved, when Done
    int error = 0;    // as in socket_error, when Failed
};
