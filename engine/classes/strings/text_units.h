// Texts as scripts count them: in bytes, or in UTF-16 units where their target counts characters.
#pragma once

#include "engine/core/value/ozr_data.h"

// The UTF-16 form of a text, kept while the same text is asked for.
class WideText {
public:
    std::u16string_view Of(const OzrData& text);

private:
    OzrData source_;
    std::u16string wide_;
};

// Lives no longer than the text and the wide form it was made with. A zero byte ends the text.
class TextUnits {
public:
    TextUnits(const OzrData& text, bool countsCharacters, WideText& wide);
    explicit TextUnits(std::string_view ascii) : narrow_(ascii) {}

    int Length() const { return static_cast<int>(isWide_ ? wide_.size() : narrow_.size()); }
    int CodeAt(int position) const {
        return isWide_ ? wide_[position] : static_cast<unsigned char>(narrow_[position]);
    }
    // From the first position up to the second, as far as the text reaches; neither is negative, except an
    // end before the start.
    void CopyPart(int start, int end, OzrData& part) const;

    // The first place at or behind the start, the last at or before it; -1: none. An empty text is nowhere.
    int FindFirst(const TextUnits& sought, int start) const;
    int FindLast(const TextUnits& sought, int start) const;

private:
    bool isWide_ = false;
    std::string_view narrow_;
    std::u16string_view wide_;
};
