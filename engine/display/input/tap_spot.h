// What lies below a tap, as the screen shows it.
#pragma once

#include "platform/base/types.h"

#include <memory>

class OzrObject;

struct TapSpot {
    OzrObject* item = nullptr; // null: the tap does something else. It may be gone since.
    std::weak_ptr<const void> row;
    plat::Text title; // of a button
    plat::Text line;  // of a list whose lines are texts, and no rows
};
