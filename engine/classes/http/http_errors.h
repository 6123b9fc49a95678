// The messages of the package "http" that its classes raise.
#pragma once

#include "engine/vm/context/ozr_context.h"

enum class HttpError : int {
    NoSessionForRequest = 1,
    WrongRequest = 2,
    NoSessionToSend = 3,
    NoObject = 4,
    OtherServer = 5,
    RequestFailed = 6,
    NoSession = 7,
    NoRequest = 8,
    NoResponse = 9,
    WrongUrl = 10,
    WrongHeader = 11,
    NameInUse = 100,
    UnknownName = 101,
    EmptyName = 102,
    CannotConnect = 103,
    NoThread = 104,
    Aborted = 105, // only a text
};

// Always false: the method has failed.
inline bool FailWith(const OzrObject& object, HttpError error, MessageArguments arguments = {}) {
    object.Context().Errors().SetError("HTTP", static_cast<int>(error), arguments);
    return false;
}

// The object of that class behind an argument; null for others.
template <class Wanted>
Wanted* ObjectBehind(const OzrData& value) {
    const bool isObject = value.IsReference(ReferenceKind::Object);
    return isObject ? dynamic_cast<Wanted*>(value.Node()) : nullptr;
}
