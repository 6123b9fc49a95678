// A port for a server that a test starts later or in another program.
#pragma once

#include "platform/base/files/descriptor.h"

// As long as this lives, nobody else is given the port, but whoever asks for it may listen there.
class ReservedPort {
public:
    ReservedPort();

    int Number() const { return number_; }

private:
    plat::Descriptor holder_;
    int number_ = 0;
};
