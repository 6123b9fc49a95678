// What a person enters into one cell. It belongs to that cell until they end it, whatever scripts do
// meanwhile.
#pragma once

#include "engine/controls/entry/edit_state.h"
#include "engine/flexview/items/ozr_flex_data.h"

class FlexEntry {
public:
    explicit FlexEntry(FlexCellTarget target) : target_(std::move(target)) {}
    const FlexCellTarget& Target() const { return target_; }

    void FollowValue() { known_ = Value(); } // the field was opened, or what was typed is stored
    void OnTyped();
    void OnDecided() { isDecided_ = true; } // a script has asked for it, or the user has ended it
    bool IsDecided() const { return isDecided_; }
    bool IsTyped() const { return isTyped_; }

    // Whether a script has given the cell another value, which the field is to show. One that comes unasked
    // leaves alone what has been typed, unless a script has asked for that since the last key.
    bool TakesNewValue(bool isUsersWork);

    // The cursor leaves the cell unasked, but the word or code that is under way arrives whole first.
    void FollowCursor(bool hasMoved, bool isHere) {
        hasLostCursor_ = !isHere && (hasMoved || hasLostCursor_);
    }
    bool HasLostCursor() const { return hasLostCursor_; }

    std::optional<EditState> left; // in the field, while the keyboard is elsewhere and comes back

private:
    const OzrData& Value() const { return target_.Cell().prop.value; }

    FlexCellTarget target_;
    OzrData known_; // the cell's value when the entry last saw it
    bool isTyped_ = false, isDecided_ = false, hasLostCursor_ = false;
};
