#pragma once

#include <string_view>

// Where a loader gets its bytes.
class saxInputSource {
public:
    saxInputSource() = default;
    saxInputSource(const saxInputSource&) = default;
    saxInputSource& operator=(const saxInputSource&) = default;
    virtual ~saxInputSource() = default;
    // Puts up to the capacity into the buffer and returns how many bytes; 0 at the end.
    virtual int Read(char* buffer, int capacity) = 0;
    // No less than what is still to come.
    virtual size_t Rest() const = 0;
};

// Reads bytes that the caller keeps alive.
class saxBytesReader : public saxInputSource {
public:
    explicit saxBytesReader(std::string_view bytes) : rest_(bytes) {}
    int Read(char* buffer, int capacity) override;
    size_t Rest() const override { return rest_.size(); }

private:
    std::string_view rest_;
};

// Reads a text that ends with a zero byte and that the caller keeps alive: a line at a time, each line end as
// LF.
class xmlTextReader : public saxInputSource {
public:
    explicit xmlTextReader(const char* text) : position_(text) {}
    int Read(char* buffer, int capacity) override;
    size_t Rest() const override { return std::string_view(position_).size(); }

private:
    const char* position_;
};
