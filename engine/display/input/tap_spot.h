// What a tap chooses for typing: a field, or a cell of a grid, as the screen shows it.
#pragma once

#include <memory>

class OzrObject;

struct TapSpot {
    OzrObject* item = nullptr; // null: the tap does something else. It may be gone since.
    std::weak_ptr<const void> row;

    bool operator==(const TapSpot& other) const {
        return item == other.item && !row.owner_before(other.row) && !other.row.owner_before(row);
    }
};
