// The codes of the message set "RTM": files, programs and devices.
#pragma once

namespace RtmErrors {

enum Code : int {
    NoRealPath = 1,
    WrongMode = 2,
    NotOpened = 3,
    NoProgram = 6,
    NoSuchDocument = 7,
    IsClosed = 8,
    NoAccess = 9,
    UnknownType = 10,
    IsProgram = 11,
    WrongName = 12,
    FileNotFound = 13,
    NoFolder = 14,
    NotWritten = 15,
    NotPrivate = 16,
    IsMounted = 17,
    NoSettings = 18,
    MountRefused = 19,
    NotMounted = 20,
    IsCurrent = 21,
    MountsRoot = 23,
    WrongPath = 24,
    WrongIdentifier = 26,
    WrongKey = 27,
    NoRoot = 28,
    Refused = 30,
    LinkRefused = 32,
    NotRead = 33,
    LibraryFailed = 101,
};

} // namespace RtmErrors
