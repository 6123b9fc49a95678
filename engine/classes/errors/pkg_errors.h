// The codes of the message set "PKG": what users see and do.
#pragma once

namespace PkgErrors {

enum Code : int {
    MenuTooDeep = 1,
    WrongInterval = 24,
    WrongPaletteEntry = 30,
    WrongValue = 33,
    TimerOnArray = 35,
    RemoveTimerOnArray = 36,
    WrongFormat = 37,
    CursorOnArray = 57,
    NoInputPlugin = 101,
    WrongPluginFormat = 102,
    WrongPluginVersion = 103,
    PluginIsLoaded = 104,
};

} // namespace PkgErrors
