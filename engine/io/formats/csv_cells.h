#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

// The texts of a row, one behind the other: tables hold millions of short ones, and a string for each would
// cost several times what it says.
class CsvCells {
public:
    CsvCells() = default;
    CsvCells(std::initializer_list<std::string_view> texts) {
        for (const std::string_view text : texts) Append(text);
    }

    size_t size() const { return ends_.size(); }
    std::string_view operator[](size_t index) const { // holds until the row changes
        return std::string_view(text_).substr(StartOf(index), ends_[index] - StartOf(index));
    }
    void Append(std::string_view text = {}) {
        text_ += text;
        ends_.push_back(static_cast<uint32_t>(text_.size()));
    }
    void Set(size_t index, std::string_view text);
    void Insert(size_t index); // an empty one
    void Erase(size_t index);
    void Resize(size_t count);
    void Clear() { Resize(0); }

private:
    size_t StartOf(size_t index) const { return index > 0 ? ends_[index - 1] : 0; }

    std::string text_;
    std::vector<uint32_t> ends_;
};
