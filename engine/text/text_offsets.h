// Maps the positions of one text between code page 932, UTF-8 and UTF-16, and finds lines and columns.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// The place of a character in each form of the text.
struct TextPlace {
    size_t narrow = 0; // bytes
    size_t utf8 = 0;   // bytes
    size_t wide = 0;   // UTF-16 units
    size_t line = 1;
    size_t column = 1; // UTF-16 units
};

class TextOffsets {
public:
    static TextOffsets OfNarrow(std::string_view text);
    static TextOffsets OfUtf8(std::string_view text);
    static TextOffsets OfWide(std::u16string_view text);

    // A position inside a character means its beginning, one behind the end means the end.
    TextPlace AtNarrow(size_t position) const { return Find(&TextPlace::narrow, position); }
    TextPlace AtUtf8(size_t position) const { return Find(&TextPlace::utf8, position); }
    TextPlace AtWide(size_t position) const { return Find(&TextPlace::wide, position); }

private:
    // What one character takes in each form.
    struct Step {
        uint8_t narrow : 2;
        uint8_t utf8 : 3;
        uint8_t wide : 2;
        uint8_t endsLine : 1;
    };

    TextOffsets(std::string_view narrow, std::string_view utf8, std::u16string_view wide);
    static void Advance(TextPlace& place, Step step);
    TextPlace Find(size_t TextPlace::* form, size_t position) const;

    std::vector<Step> steps_;      // for each character
    std::vector<TextPlace> marks_; // for each markDistance-th character
};
