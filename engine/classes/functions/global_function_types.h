// What the plain functions behind the script's global functions take and give, besides numbers and texts.
#pragma once

#include "engine/classes/errors/func_errors.h"

#include <cstdint>
#include <variant>

template <class Value>
using Checked = std::variant<Value, FuncErrors::Code>;

// How a text is measured: in bytes a double-byte character counts 2.
enum class TextUnit : uint8_t { Character, Byte };

struct DateSerial {
    double days = 0;
};
