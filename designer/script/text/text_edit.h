// Places in a script and changes to it. All texts are UTF-8, all offsets count its bytes.
#pragma once

#include <optional>
#include <string>
#include <vector>

struct TextRange {
    size_t begin = 0, end = 0;

    size_t Length() const { return end - begin; }
    bool IsEmpty() const { return begin == end; }
};

struct TextEdit {
    TextRange range;
    std::string text; // takes its place
};

// To be made in this order: each range counts in the text as the edits before it have left it.
using TextEdits = std::vector<TextEdit>;

inline void ApplyEdits(std::string& text, const TextEdits& edits) {
    for (const TextEdit& edit : edits) text.replace(edit.range.begin, edit.range.Length(), edit.text);
}

// Where that lay before the edits; none when they have written it.
inline std::optional<size_t> PlaceBefore(const TextEdits& edits, size_t place) {
    for (auto edit = edits.rbegin(); edit != edits.rend(); ++edit) {
        const size_t end = edit->range.begin + edit->text.size();
        if (place >= end)
            place = edit->range.end + (place - end);
        else if (place >= edit->range.begin)
            return std::nullopt;
    }
    return place;
}
