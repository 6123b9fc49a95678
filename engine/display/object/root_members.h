// Numbers of the root's own members. The runtime gives them their meaning.
#pragma once

namespace RootId { // of properties
enum : int {
    MinimizeBox = 222,
    ReSize = 150,
    ShellId = 151,
    Embedded = 152,
    HttpTimeout = 254,
    AutoDial = 571,
    UseHttpPreconfig = 572,
    DisplayOrient = 573,
    DialEntry = 574,
    HttpRetryTime = 575,
    Indicator = 1287,
};
}

namespace RootMethod {
enum : int {
    Login = 31,
    Logout = 32,
    DeleteCache = 38,
    CacheSetup = 39,
    SetWareki = 40,
    DecideValue = 64,
    SetBookMark = 73,
    RemBookMark = 74,
    GetBookMark = 75,
    ShowMenu = 100,
    CopyString = 117,
    PasteString = 118,
    ShowSip = 231,
    Dial = 232,
    GetPowerState = 233,
    SetUserSip = 234,
    // on other devices
    GetFocus = 132,
    SetReLoginUrl = 430,
    SetMemoryLimitThreshold = 431,
};
}

namespace RootEvent { // Close is a dialog's too
enum : int { Close = 19, WindowStateChanged = 54, ExternalCall = 120, PowerStateChanged = 121 };
}
