// What the plain functions behind the script's global functions take and give, besides numbers and texts.
#pragma once

#include <cstdint>
#include <variant>

// Codes of the message set "Func".
enum class FunctionError : int { WrongValue = 4, NoObject = 8, NoDate = 13, NotJapanese = 15 };

template <class Value>
using Checked = std::variant<Value, FunctionError>;

// How a text is measured: in bytes a double-byte character counts 2.
enum class TextUnit : uint8_t { Character, Byte };

struct DateSerial {
    double days = 0;
};
