#include "engine/text/text_encoding.h"

#include "engine/text/odd_characters.h"
#include "platform/base/text/ascii_run.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <array>

namespace {

// Walks over the bytes and counts what speaks for each encoding.
class EncodingScan {
public:
    // One test for an encoding; true when the position belongs to it.
    using Test = bool (EncodingScan::*)();
    using Tests = std::array<Test, 4>;

    explicit EncodingScan(std::string_view bytes) : bytes_(bytes) {}

    TextEncoding Run(const Tests& tests) {
        for (at_ = 0; at_ + 1 < bytes_.size(); ++at_) {
            if (at_ % 2 == 0 && Byte(0) == 0 && Byte(1) == 0) return encodingBinary;
            LookForUtf16();
            if (hasZero_) continue;
            for (Test test : tests)
                if ((this->*test)()) break;
        }
        return Decide();
    }

    bool IsSjis() {
        return IsPair(plat::IsLeadByte(Byte(0)) && plat::IsTrailByte(Byte(1)), inSjisPair_, sjis_);
    }
    bool IsEuc() {
        auto isHigh = [](unsigned char byte) { return byte >= 0xA1 && byte <= 0xFE; };
        return IsPair(isHigh(Byte(0)) && isHigh(Byte(1)), inEucPair_, euc_);
    }
    bool IsJis() {
        constexpr unsigned char escape = 0x1B;
        if (Byte(0) != escape || Byte(1) != '$') return false;
        bool isFound =
            Byte(2) == '@' || Byte(2) == 'B' || (Byte(2) == '(' && (Byte(3) == 'O' || Byte(3) == 'P'));
        jis_ += isFound;
        return isFound;
    }
    bool IsUtf8() {
        if (utf8Rest_ > 0) {
            --utf8Rest_;
            return true;
        }
        if (Byte(0) < 0xE0 || (Byte(1) & 0xC0) != 0x80 || (Byte(2) & 0xC0) != 0x80) return false;
        ++utf8_;
        utf8Rest_ = 2;
        return true;
    }

private:
    unsigned char Byte(size_t ahead) const {
        return at_ + ahead < bytes_.size() ? static_cast<unsigned char>(bytes_[at_ + ahead]) : 0;
    }

    // The second byte of a counted pair belongs to it whatever it looks like.
    static bool IsPair(bool begins, bool& isInside, int& count) {
        if (!isInside && !begins) return false;
        count += !isInside;
        isInside = !isInside;
        return true;
    }

    void LookForUtf16() {
        if (Byte(0) == 0) hasZero_ = true;
        if (at_ % 2 == 0) {
            utf16Breaks_ += (Byte(0) == '\r' || Byte(0) == '\n') && Byte(1) == 0;
        } else if (Byte(0) >= 0xA0 && Byte(0) <= 0xF7) {
            hasOddHigh_ = true;
        }
    }

    TextEncoding Decide() const {
        if (utf16Breaks_ > 0 && !hasOddHigh_) return encodingUtf16;
        if (hasZero_) return encodingBinary;
        if (jis_ > 0) return encodingJis;
        if (utf8_ > sjis_ && utf8_ > euc_) return encodingUtf8;
        if (sjis_ > utf8_ && sjis_ > euc_) return encodingSjis;
        if (euc_ > utf8_ && euc_ > sjis_) return encodingEuc;
        return utf8_ + sjis_ + euc_ > 0 ? encodingUnsure : encodingPlain;
    }

    std::string_view bytes_;
    size_t at_ = 0;
    int sjis_ = 0, euc_ = 0, jis_ = 0, utf8_ = 0, utf16Breaks_ = 0;
    int utf8Rest_ = 0;
    bool inSjisPair_ = false, inEucPair_ = false;
    bool hasZero_ = false, hasOddHigh_ = false;
};

// Kana and kanji in correct UTF-8 also look like pairs of Shift_JIS, but hardly any other text looks like
// UTF-8 from its beginning to its end. The last character may be cut.
bool IsUtf8Throughout(std::string_view bytes) {
    bool hasLongCharacter = false;
    for (size_t at = 0; at < bytes.size();) {
        plat::Utf8Character character = plat::Utf8At(bytes, at);
        if (character.code == 0) return false;
        bool isCut = static_cast<unsigned char>(bytes[at]) >= 0xC0 && at + character.length == bytes.size();
        if (!character.isValid && !isCut) return false;
        hasLongCharacter |= character.isValid && character.length >= 3;
        at += character.length;
    }
    return hasLongCharacter;
}

// Short texts in code page 932 may be sound UTF-8, too, but there they say what nobody writes. Longer ones
// never are.
bool IsRatherNarrow(std::string_view utf8) {
    constexpr size_t longest = 200;
    const size_t first = plat::AsciiRun(utf8, 0), end = std::min(first + longest, utf8.size());
    if (first == utf8.size() || end + plat::AsciiRun(utf8, end) < utf8.size()) return false;
    const size_t begin = first > 0 ? first - 1 : 0; // the letter in front belongs to the word
    const std::string_view part = utf8.substr(begin, end - begin);
    return CountOddCharacters(part, 1) == 0 && HasOddWord(part);
}

TextEncoding Detect(std::string_view bytes, const EncodingScan::Tests& tests) {
    if (bytes.size() < 2)
        return !bytes.empty() && static_cast<unsigned char>(bytes[0]) >= 0x80 ? encodingBinary
                                                                              : encodingPlain;
    if (bytes.starts_with("\xFF\xFE")) return encodingUtf16;
    if (bytes.starts_with("\xFE\xFF")) return encodingBinary;
    if (bytes.starts_with("\xEF\xBB\xBF")) return encodingUtf8;
    if (IsUtf8Throughout(bytes)) return IsRatherNarrow(bytes) ? encodingSjis : encodingUtf8;
    return EncodingScan(bytes).Run(tests);
}

} // namespace

bool IsUtf8Text(std::string_view bytes) {
    return plat::IsValidUtf8(bytes) && !IsRatherNarrow(bytes);
}

TextEncoding DetectTextEncoding(std::string_view bytes) {
    return Detect(bytes,
                  {&EncodingScan::IsSjis, &EncodingScan::IsJis, &EncodingScan::IsUtf8, &EncodingScan::IsEuc});
}

TextEncoding DetectTextEncoding2(std::string_view bytes) {
    return Detect(bytes,
                  {&EncodingScan::IsJis, &EncodingScan::IsUtf8, &EncodingScan::IsSjis, &EncodingScan::IsEuc});
}
