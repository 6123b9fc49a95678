// Reads and writes JSON text, knowing nothing of what the values become.
#pragma once

#include "engine/core/value/ozr_data.h"

#include <vector>

// The numbers are those of the messages that scripts see.
enum class JsonError : int {
    None = 0,
    UnexpectedSymbol,
    InvalidValue,
    ObjectNotComplete,
    ArrayNotComplete,
    InvalidName,
    NoColon,
};

constexpr int mostJsonLevels = 512; // of nested objects and arrays, in both directions

// Hears what a text holds, in its order. The outermost value is an object or an array.
class JsonSink {
public:
    virtual ~JsonSink() = default;
    virtual void Begin(bool isArray) = 0;
    virtual void End() = 0;
    virtual void Name(const std::string& name) = 0; // of the next value, in an object
    virtual void Value(const OzrData& value) = 0;   // text, number or null; true is 1, false 0
};

struct JsonReadResult {
    JsonError error = JsonError::None;
    size_t position = 0; // UTF-16 units read when the error was seen
};

// An empty text holds nothing and is no error.
JsonReadResult ReadJson(std::u16string_view text, JsonSink& sink);

// Makes narrow text; the caller begins and ends what it nests.
class JsonWriter {
public:
    bool Begin(bool isArray); // false: nested too deep
    void End();
    void Name(std::string_view name);
    void Value(const OzrData& value); // what JSON has no form for is quoted or null

    std::string text;

private:
    void Separate();
    void Quote(std::string_view bytes);

    struct Level {
        bool isArray, isEmpty;
    };
    std::vector<Level> levels_;
    bool followsName_ = false;
};
