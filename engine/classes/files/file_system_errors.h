// Codes of the message set "RTM" that file systems raise.
#pragma once

namespace FileSystemError {
enum : int {
    NoRealPath = 1,
    WrongMode = 2,
    NoAccess = 9,
    WrongName = 12,
    NotPrivate = 16,
    IsMounted = 17,
    NoSettings = 18,
    MountRefused = 19,
    NotMounted = 20,
    IsCurrent = 21,
    MountsRoot = 23,
    WrongPath = 24,
};
}
