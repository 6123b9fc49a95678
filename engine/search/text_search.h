// What can be sought in a file: a text or, in pattern_search.h, an expression.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct Match {
    size_t begin, length;

    size_t End() const { return begin + length; }
    bool operator==(const Match&) const = default;
};

// Where to go on behind a match; an empty one moves by one character, or by one line end.
size_t PlaceAfter(std::string_view text, const Match& match);

class TextSearch {
public:
    virtual ~TextSearch() = default;

    // False when a file with these bytes, in whatever encoding, has no match: most files need no more than
    // this.
    virtual bool MayOccur(std::string_view bytes) const = 0;

    // The first match in a UTF-8 text from the start on.
    virtual std::optional<Match> Find(std::string_view text, size_t start) const = 0;

    // The last match that does not reach beyond the limit.
    std::optional<Match> FindLast(std::string_view text, size_t limit) const;

    // What takes the place of a match.
    virtual std::string Replacement(std::string_view, const Match&, std::string_view form) const {
        return std::string(form);
    }

protected:
    // Whether a search upwards may stop at a match that begins inside another.
    virtual bool Overlaps() const { return false; }
};

// Finds bytes, with the letters a to z in one case or in both.
class Needle {
public:
    Needle(std::string bytes, bool matchCase);

    size_t Find(std::string_view text, size_t start) const; // npos when there is none
    size_t Length() const { return bytes_.size(); }

private:
    const char* FindAnchor(const char* begin, const char* end) const;
    bool IsAt(const char* place) const;

    std::string bytes_;
    bool matchCase_;
    size_t anchor_ = 0; // the byte that is rarest in texts
};

// A text in the encodings that files have.
class EncodedNeedle {
public:
    EncodedNeedle(const std::string& utf8, bool matchCase);

    bool MayOccur(std::string_view bytes) const;
    const Needle& Utf8() const { return utf8_; }

private:
    bool MayOccurWide(std::string_view bytes) const;

    Needle utf8_, utf16_;
    std::optional<Needle> latin1_;
    std::optional<Needle> sjis_, euc_; // of a part of the text that has one spelling only
    bool isAscii_;
};

// Finds a text with characters that have a twin, in either spelling.
class TwinNeedle {
public:
    TwinNeedle(std::string_view utf8, bool matchCase);

    std::optional<Match> Find(std::string_view text, size_t start) const;

private:
    struct Letter {
        std::string utf8, other; // the second way to write it: its twin, or the other case
    };

    size_t LengthAt(std::string_view text) const; // 0: it does not stand there

    std::vector<Letter> letters_;
};

// The longest part of a text that has only one spelling in UTF-8.
std::string PartWithoutTwins(std::string_view utf8);

class PlainSearch : public TextSearch {
public:
    PlainSearch(const std::string& text, bool matchCase, bool wholeWord);

    bool MayOccur(std::string_view bytes) const override { return !needed_ || needed_->MayOccur(bytes); }
    std::optional<Match> Find(std::string_view text, size_t start) const override;

private:
    bool Overlaps() const override { return true; }

    std::optional<Match> FindText(std::string_view text, size_t start) const;

    std::optional<EncodedNeedle> needed_; // the whole text, unless it has two spellings
    std::optional<TwinNeedle> twins_;
    bool wholeWord_;
};
