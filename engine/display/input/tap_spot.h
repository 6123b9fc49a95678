// What lies below a tap, as the screen shows it.
#pragma once

#include <memory>

class OzrObject;

struct TapSpot {
    OzrObject* item = nullptr; // null: the tap does something else. It may be gone since.
    std::weak_ptr<const void> row;
};
