#pragma once

struct LockKeys {
    bool kana = false, capsLock = false, numLock = false;
};

// As the X server tells them; all off without one.
LockKeys ReadLockKeys();
