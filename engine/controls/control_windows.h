// Small things that several controls do with their windows.
#pragma once

#include "engine/core/value/ozr_data.h"
#include "engine/display/input/key_event_args.h"
#include "engine/display/scale/device_scaler.h"

constexpr bool IsAlone(const KeyEventArgs& key) {
    return !key.shift && !key.ctrl && !key.alt;
}
constexpr bool IsPlainSpace(const KeyEventArgs& key) {
    return key.virtualKey == ' ' && IsAlone(key);
}

bool IsDigitKey(int virtualKey); // also one of the number pad

void SetCaption(plat::HWND button, const OzrData& title);

// For what has to keep its shape, such as marks and round corners: by the smaller factor.
int ScaleEvenly(int units, const DeviceScaler& scaler);
void ScaleMarks(plat::HWND control, const DeviceScaler& scaler); // and arrows, and the gaps of tabs
