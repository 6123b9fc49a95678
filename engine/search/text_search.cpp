#include "engine/search/text_search.h"

#include "engine/text/ignore_case.h"
#include "engine/text/japanese_codes.h"
#include "engine/text/text_conversion.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/twin_characters.h"

#include <algorithm>
#include <cstring>

namespace {

// The bytes that are most frequent in scripts and texts, most frequent first.
constexpr std::string_view frequentBytes = " etaoinsrlc\n\tdumpfhgbyv_.()\";,=x0kwS1TCIEAR-:PDNLOM/>{}2F<";

size_t Rarity(char byte) {
    return std::min(frequentBytes.find(byte), frequentBytes.size());
}

char Upper(char c) {
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c;
}

enum class CharClass { LineEnd, Space, Word, Punctuation };

CharClass ClassOf(char c) {
    const auto byte = static_cast<unsigned char>(c);
    if (c == '\r' || c == '\n') return CharClass::LineEnd;
    if (byte <= ' ') return CharClass::Space;
    const char lower = ToLowerAscii(c);
    const bool isWord = byte >= 0x80 || c == '_' || (c >= '0' && c <= '9') || (lower >= 'a' && lower <= 'z');
    return isWord ? CharClass::Word : CharClass::Punctuation;
}

// Whether one side of a border is a word or a run of signs that ends there.
bool IsEdge(CharClass inside, CharClass outside) {
    return (inside == CharClass::Word || inside == CharClass::Punctuation) && inside != outside;
}

bool IsWordAt(std::string_view text, size_t begin, size_t end) {
    return (begin == 0 || IsEdge(ClassOf(text[begin]), ClassOf(text[begin - 1]))) &&
           (end == text.size() || IsEdge(ClassOf(text[end - 1]), ClassOf(text[end])));
}

bool IsAscii(std::string_view bytes) {
    return std::all_of(bytes.begin(), bytes.end(),
                       [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}

// Code page 932 has two codes for some characters. All of them begin with one of these bytes.
bool MayHaveTwoCodes(char first) {
    const auto byte = static_cast<unsigned char>(first);
    return byte == 0x81 || byte == 0x87 || byte >= 0xED;
}

std::string LongestPlainPart(std::string_view narrow) {
    std::string longest, part;
    for (size_t at = 0; at < narrow.size();) {
        const size_t length = plat::CharLength(narrow, at);
        if (MayHaveTwoCodes(narrow[at]))
            part.clear();
        else
            part += narrow.substr(at, length);
        if (part.size() > longest.size()) longest = part;
        at += length;
    }
    return longest;
}

// Of the Japanese encodings before UTF-8, only EUC-JP has the rarest. Empty for all other texts.
std::string RareKanjiInEuc(const std::string& utf8) {
    if (!EncodeText(utf8, encodingSjis).firstLoss) return {};
    const ConvertedText euc = EncodeText(utf8, encodingEuc);
    return euc.firstLoss ? std::string() : euc.text;
}

// The places of one byte, walked in rising order.
class ByteWalk {
public:
    ByteWalk(char byte, const char* begin, const char* end) : byte_(byte), end_(end) { MoveTo(begin); }

    void MoveTo(const char* place) {
        const void* found =
            place < end_ ? std::memchr(place, byte_, static_cast<size_t>(end_ - place)) : nullptr;
        place_ = found ? static_cast<const char*>(found) : end_;
    }
    const char* Place() const { return place_; }

private:
    char byte_;
    const char *end_, *place_;
};

} // namespace

size_t PlaceAfter(std::string_view text, const Match& match) {
    if (match.length > 0) return match.End();
    if (match.begin >= text.size()) return text.size() + 1;
    if (text.substr(match.begin, 2) == "\r\n") return match.begin + 2;
    return match.begin + plat::Utf8At(text, match.begin).length;
}

// Looks at ever longer stretches before the limit, so that a near match is found soon.
std::optional<Match> TextSearch::FindLast(std::string_view text, size_t limit) const {
    text = text.substr(0, text.find_first_of("\r\n", limit));
    for (size_t reach = 256;; reach *= 4) {
        const size_t lineEnd = reach < limit ? text.rfind('\n', limit - reach) : text.npos;
        const size_t start = lineEnd == text.npos ? 0 : lineEnd + 1;
        std::optional<Match> last;
        for (auto match = Find(text, start); match && match->End() <= limit;) {
            last = match;
            match = Find(text, PlaceAfter(text, Overlaps() ? Match{match->begin, 0} : *match));
        }
        if (last || start == 0) return last;
    }
}

Needle::Needle(std::string bytes, bool matchCase) : bytes_(std::move(bytes)), matchCase_(matchCase) {
    if (!matchCase_) std::transform(bytes_.begin(), bytes_.end(), bytes_.begin(), ToLowerAscii);
    const auto rarest =
        std::max_element(bytes_.begin(), bytes_.end(), [](char a, char b) { return Rarity(a) < Rarity(b); });
    anchor_ = static_cast<size_t>(rarest - bytes_.begin());
}

bool Needle::IsAt(const char* place) const {
    if (matchCase_) return std::memcmp(place, bytes_.data(), bytes_.size()) == 0;
    return std::equal(bytes_.begin(), bytes_.end(), place,
                      [](char byte, char other) { return byte == ToLowerAscii(other); });
}

size_t Needle::Find(std::string_view text, size_t start) const {
    if (start > text.size() || text.size() - start < bytes_.size()) return text.npos;
    const char* begin = text.data() + start + anchor_;
    const char* end = text.data() + text.size() - (bytes_.size() - anchor_ - 1);
    // In ever longer stretches: a letter that has one case in the text is sought in the other, too, and not
    // up to the end each time.
    for (ptrdiff_t stretch = 256; begin < end; stretch *= 2) {
        const char* const next = stretch < end - begin ? begin + stretch : end;
        if (const char* const place = FindAnchor(begin, next))
            return static_cast<size_t>(place - anchor_ - text.data());
        begin = next;
    }
    return text.npos;
}

// Where the rarest byte of a match stands; null when none does between the two.
const char* Needle::FindAnchor(const char* begin, const char* end) const {
    const char lower = bytes_[anchor_], upper = matchCase_ ? lower : Upper(lower);
    ByteWalk lowers(lower, begin, end), uppers(upper, upper == lower ? end : begin, end);
    while (true) {
        ByteWalk& next = lowers.Place() <= uppers.Place() ? lowers : uppers;
        const char* const place = next.Place();
        if (place == end) return nullptr;
        if (IsAt(place - anchor_)) return place;
        next.MoveTo(place + 1);
    }
}

EncodedNeedle::EncodedNeedle(const std::string& utf8, bool matchCase)
    : utf8_(utf8, matchCase),
      utf16_(EncodeText(utf8, encodingUtf16, false).text, matchCase),
      isAscii_(IsAscii(utf8)) {
    if (isAscii_) return;
    if (const ConvertedText latin = EncodeText(utf8, encodingLatin1); !latin.firstLoss)
        latin1_.emplace(latin.text, matchCase);
    if (const std::string rare = RareKanjiInEuc(utf8); !rare.empty()) {
        sjis_.emplace(rare, matchCase);
        euc_ = sjis_;
        return;
    }
    const std::string part = LongestPlainPart(plat::NarrowFromUtf8(utf8));
    if (part.empty()) return;
    sjis_.emplace(part, matchCase);
    euc_.emplace(SjisToEuc(part), matchCase);
}

bool EncodedNeedle::MayOccurWide(std::string_view bytes) const {
    const bool isWide = bytes.starts_with("\xFF\xFE") || bytes.find('\0') != bytes.npos;
    return isWide && utf16_.Find(bytes, 0) != bytes.npos;
}

bool EncodedNeedle::MayOccur(std::string_view bytes) const {
    if (utf8_.Find(bytes, 0) != bytes.npos || MayOccurWide(bytes)) return true;
    if (isAscii_) return false;
    if (IsAscii(bytes)) return bytes.find("\x1B$") != bytes.npos; // Japanese in seven bits
    if (latin1_ && latin1_->Find(bytes, 0) != bytes.npos) return true;
    return !sjis_ || sjis_->Find(bytes, 0) != bytes.npos || euc_->Find(bytes, 0) != bytes.npos;
}

TwinNeedle::TwinNeedle(std::string_view utf8, bool matchCase) {
    for (size_t at = 0; at < utf8.size();) {
        const plat::Utf8Character character = plat::Utf8At(utf8, at);
        Letter letter{std::string(utf8.substr(at, character.length)), {}};
        letter.other = letter.utf8;
        if (const char16_t twin = plat::TwinOf(character.code))
            letter.other = plat::Utf8FromWide({&twin, 1});
        else if (!matchCase && character.length == 1)
            letter = {{ToLowerAscii(utf8[at])}, {Upper(utf8[at])}};
        letters_.push_back(std::move(letter));
        at += character.length;
    }
}

size_t TwinNeedle::LengthAt(std::string_view text) const {
    size_t length = 0;
    for (const Letter& letter : letters_) {
        const std::string_view rest = text.substr(length);
        if (!rest.starts_with(letter.utf8) && !rest.starts_with(letter.other)) return 0;
        length += rest.starts_with(letter.utf8) ? letter.utf8.size() : letter.other.size();
    }
    return length;
}

std::optional<Match> TwinNeedle::Find(std::string_view text, size_t start) const {
    const char firstBytes[] = {letters_[0].utf8[0], letters_[0].other[0]};
    const std::string_view first(firstBytes, 2);
    for (size_t at = text.find_first_of(first, start); at != text.npos;
         at = text.find_first_of(first, at + 1))
        if (const size_t length = LengthAt(text.substr(at))) return Match{at, length};
    return {};
}

std::string PartWithoutTwins(std::string_view utf8) {
    std::string longest, part;
    for (size_t at = 0; at < utf8.size();) {
        const plat::Utf8Character character = plat::Utf8At(utf8, at);
        if (plat::TwinOf(character.code))
            part.clear();
        else
            part += utf8.substr(at, character.length);
        if (part.size() > longest.size()) longest = part;
        at += character.length;
    }
    return longest;
}

PlainSearch::PlainSearch(const std::string& text, bool matchCase, bool wholeWord) : wholeWord_(wholeWord) {
    const std::string part = PartWithoutTwins(text);
    if (!part.empty() || text.empty()) needed_.emplace(part, matchCase);
    if (part.size() < text.size()) twins_.emplace(text, matchCase);
}

std::optional<Match> PlainSearch::FindText(std::string_view text, size_t start) const {
    if (twins_) return twins_->Find(text, start);
    const size_t at = needed_->Utf8().Find(text, start);
    return at == text.npos ? std::nullopt : std::optional(Match{at, needed_->Utf8().Length()});
}

std::optional<Match> PlainSearch::Find(std::string_view text, size_t start) const {
    for (auto match = FindText(text, start); match; match = FindText(text, match->begin + 1))
        if (!wholeWord_ || IsWordAt(text, match->begin, match->End())) return match;
    return {};
}
