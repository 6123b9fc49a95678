// The codes of the message set "EXTOBJ": external objects.
#pragma once

namespace ExtObjErrors {

enum Code : int {
    SystemError = 1,
    InvokerError = 2,
    WrongArgument = 3,
    UnsupportedType = 4,
    Inconsistent = 5,
    UserException = 6,
};

} // namespace ExtObjErrors
