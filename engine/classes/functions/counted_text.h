// Texts of code page 932 in which scripts find places by counting characters. Who walks over a long text
// calls one function for each character, so none of them may count from the beginning.
#pragma once

#include "engine/classes/functions/global_function_types.h"
#include "engine/core/value/ozr_data.h"

#include <array>
#include <span>
#include <vector>

int CountCharacters(std::string_view text);

// Where so many units end; a double-byte character that they only reach halfway is taken whole.
size_t AdvanceTextUnits(std::string_view text, size_t from, int64_t units, TextUnit unit);

class CountedText {
public:
    CountedText() = default;
    explicit CountedText(std::string_view text) : text_(text) {}

    std::string_view View() const { return text_; }
    int CountBefore(size_t place, TextUnit unit) const;
    int Count(TextUnit unit) const { return CountBefore(text_.size(), unit); }
    size_t PlaceBehind(int64_t units, TextUnit unit) const; // from the beginning
    size_t PlaceBehind(size_t from, int64_t units, TextUnit unit) const;

private:
    friend class CountedTexts;
    static constexpr size_t beginning = 0;

    std::string_view text_;
    bool isAscii_ = false;
    std::span<const size_t> marks_{&beginning, 1}; // where every so many characters begin
    size_t skipped_ = 0; // so many characters were in front of the text when it got its marks
};

// Remembers the long texts that were counted last.
class CountedTexts {
public:
    CountedText Of(const OzrData& text); // good until the next call
    // As TextField: who asks for one field after the other goes on where the last one stands.
    std::string_view Field(const OzrData& text, std::string_view separator, int index);

private:
    struct Known {
        OzrData text;
        std::vector<size_t> marks;
        size_t skipped = 0;
    };
    static bool MarkEnd(const Known& whole, Known& end);
    Known MarksFor(const OzrData& text) const;
    std::array<Known, 4> known_;
    size_t oldest_ = 0;
    struct FoundField {
        OzrData text;
        std::string separator;
        int index = 0;
        size_t place = 0;
    } field_;
};
