#include "engine/flexview/editors/flex_entry.h"

void FlexEntry::OnTyped() {
    isTyped_ = true;
    isDecided_ = false;
}

bool FlexEntry::TakesNewValue(bool isUsersWork) {
    if (!std::exchange(known_, Value()).IsNotEqual(Value())) return false;
    if (isTyped_ && !isDecided_ && !isUsersWork) return false;
    isTyped_ = false;
    return true;
}
