// The codes of the message set "FUNC": global functions, numbers and texts.
#pragma once

namespace FuncErrors {

enum Code : int {
    WrongValue = 4,
    NoObject = 8,
    WrongUrl = 9,
    IsProgram = 12,
    NoDate = 13,
    NoMatch = 14,
    NotJapanese = 15,
};

} // namespace FuncErrors
