#pragma once

// Where a loader gets its bytes.
class saxInputSource {
public:
    saxInputSource() = default;
    saxInputSource(const saxInputSource&) = default;
    saxInputSource& operator=(const saxInputSource&) = default;
    virtual ~saxInputSource() = default;
    // Puts up to the capacity into the buffer and returns how many bytes; 0 at the end.
    virtual int Read(char* buffer, int capacity) = 0;
};

// Reads a text that ends with a zero byte and that the caller keeps alive: a line at a time, each line end as
// LF.
class xmlTextReader : public saxInputSource {
public:
    explicit xmlTextReader(const char* text) : position_(text) {}
    int Read(char* buffer, int capacity) override;

private:
    const char* position_;
};
