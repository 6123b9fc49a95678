#include "designer/base/files/encodings.h"

#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"
#include "engine/text/japanese_codes.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF", kUtf16Mark = "\xFF\xFE", kReplacement = "\xEF\xBF\xBD";

// Input methods type these for characters that code page 932 maps to look-alikes.
constexpr std::u32string_view kLookAlikes = U"\u301C\u2212\u2016\u00A2\u00A3\u00AC\u2014";

using Offset = std::optional<size_t>;

bool IsAscii(std::string_view bytes) {
    return std::ranges::none_of(bytes, [](char byte) { return byte & 0x80; });
}

Offset Earlier(Offset a, Offset b) {
    return a && b ? std::min(a, b) : a ? a : b;
}

template <class Text>
Offset FirstDifference(const Text& a, const Text& b) {
    if (a == b) return std::nullopt;
    return static_cast<size_t>(std::ranges::mismatch(a, b).in1 - a.begin());
}

// Where the character that holds a narrow byte begins in the UTF-8 of the same text.
size_t Utf8OffsetOf(std::string_view narrow, size_t offset, std::string_view utf8) {
    size_t place = 0;
    for (size_t at = 0; at < narrow.size() && place < utf8.size();
         place += plat::Utf8At(utf8, place).length) {
        at += plat::CharLength(narrow, at);
        if (at > offset) break;
    }
    return place;
}

DecodedText DecodeNarrow(std::string_view narrow, TextEncoding encoding, Offset lostAt = {}) {
    DecodedText text{plat::Utf8FromNarrow(narrow), encoding};
    if (const size_t at = text.utf8.find(kReplacement); at != std::string::npos) text.firstLoss = at;
    if (lostAt) text.firstLoss = Earlier(text.firstLoss, Utf8OffsetOf(narrow, *lostAt, text.utf8));
    return text;
}

DecodedText DecodeEuc(std::string_view bytes) {
    const std::string narrow = EucToSjis(bytes);
    Offset lostAt = FirstDifference<std::string_view>(bytes, SjisToEuc(narrow));
    if (lostAt) lostAt = EucToSjis(bytes.substr(0, *lostAt)).size();
    return DecodeNarrow(narrow, kEncodingEuc, lostAt);
}

DecodedText DecodeJis(std::string_view bytes) {
    const auto high = std::ranges::find_if(bytes, [](char byte) { return byte & 0x80; });
    const Offset lostAt = high == bytes.end() ? Offset() : JisToSjis({bytes.begin(), high}).size();
    return DecodeNarrow(JisToSjis(bytes), kEncodingJis, lostAt);
}

DecodedText DecodeUtf16(std::string_view bytes) {
    const bool hasMark = bytes.starts_with(kUtf16Mark);
    if (hasMark) bytes.remove_prefix(kUtf16Mark.size());
    std::u16string wide(bytes.size() / 2, u'\0');
    if (!wide.empty()) std::memcpy(wide.data(), bytes.data(), wide.size() * 2);
    if (bytes.size() % 2) wide += char16_t(0xD800); // half a unit is as wrong as half a pair
    DecodedText text{plat::Utf8FromWide(wide), kEncodingUtf16, hasMark};
    if (const Offset at = FirstDifference(wide, plat::WideFromUtf8(text.utf8)))
        text.firstLoss = plat::Utf8FromWide(wide.substr(0, *at)).size();
    return text;
}

DecodedText Decode(std::string_view bytes, TextEncoding encoding) {
    switch (encoding) {
    case kEncodingPlain: return {.utf8 = std::string(bytes), .encoding = kEncodingUtf8, .isPlain = true};
    case kEncodingJis: return DecodeJis(bytes);
    case kEncodingSjis: return DecodeNarrow(bytes, kEncodingSjis);
    case kEncodingEuc: return DecodeEuc(bytes);
    case kEncodingUtf16: return DecodeUtf16(bytes);
    case kEncodingUtf8: {
        const bool hasMark = bytes.starts_with(kUtf8Mark);
        return {std::string(bytes.substr(hasMark ? kUtf8Mark.size() : 0)), kEncodingUtf8, hasMark};
    }
    default: return {std::string(bytes), kEncodingBinary};
    }
}

bool Decodes(std::string_view bytes, TextEncoding encoding) {
    return !Decode(bytes, encoding).firstLoss;
}

EncodedText EncodeNarrow(std::string_view utf8) {
    EncodedText text{plat::NarrowFromUtf8(utf8)};
    const std::u16string back = plat::FromNarrow(text.bytes); // one unit for each character
    for (size_t at = 0, index = 0; at < utf8.size() && index < back.size(); ++index) {
        const plat::Utf8Character character = plat::Utf8At(utf8, at);
        if (character.code != back[index] && kLookAlikes.find(character.code) == kLookAlikes.npos) {
            text.firstLoss = at;
            break;
        }
        at += character.length;
    }
    return text;
}

using Converter = std::string (*)(std::string_view);

EncodedText EncodeThroughNarrow(std::string_view utf8, Converter there, Converter back) {
    const EncodedText narrow = EncodeNarrow(utf8);
    EncodedText text{there(narrow.bytes), narrow.firstLoss};
    // Some characters have two narrow codes; only another character is a loss.
    const std::u16string meant = plat::FromNarrow(narrow.bytes);
    if (const Offset index = FirstDifference(meant, plat::FromNarrow(back(text.bytes)))) {
        const size_t at = Utf8OffsetOf(narrow.bytes, plat::ToNarrow(meant.substr(0, *index)).size(), utf8);
        text.firstLoss = Earlier(text.firstLoss, at);
    }
    return text;
}

EncodedText EncodeUtf16(std::string_view utf8, bool withMark) {
    const std::u16string wide = plat::WideFromUtf8(utf8);
    EncodedText text{std::string(withMark ? kUtf16Mark : "")};
    text.bytes.append(reinterpret_cast<const char*>(wide.data()), wide.size() * 2);
    if (!plat::IsValidUtf8(utf8))
        text.firstLoss = FirstDifference<std::string_view>(utf8, plat::Utf8FromWide(wide));
    return text;
}

bool Confirm(TextEncoding encoding) {
    const char* name = encoding == kEncodingJis     ? "JIS"
                       : encoding == kEncodingSjis  ? "MBCS"
                       : encoding == kEncodingEuc   ? "EUC"
                       : encoding == kEncodingUtf16 ? "UNICODE(UTF-16LE)"
                                                    : "UTF-8";
    return AskYesNo(Tr("encoding.question", name));
}

bool IsConverted(TextEncoding encoding, TextEncoding target) {
    return encoding != target && encoding != kEncodingPlain && encoding < kEncodingUnsure;
}

} // namespace

TextEncoding DetectFileEncoding(std::string_view bytes) {
    const TextEncoding guess = DetectTextEncoding(bytes);
    if (guess == kEncodingBinary || bytes.starts_with(kUtf8Mark) || bytes.starts_with(kUtf16Mark))
        return guess;
    if (guess == kEncodingUtf16) return Decodes(bytes, guess) ? guess : kEncodingBinary;
    if (guess == kEncodingJis && Decodes(bytes, guess)) return guess;
    if (IsAscii(bytes)) return kEncodingPlain;
    if (plat::IsValidUtf8(bytes)) return kEncodingUtf8;
    const TextEncoding first = guess == kEncodingEuc ? kEncodingEuc : kEncodingSjis;
    for (const TextEncoding candidate : {first, first == kEncodingEuc ? kEncodingSjis : kEncodingEuc}) {
        if (Decodes(bytes, candidate)) return candidate;
    }
    return kEncodingBinary;
}

DecodedText ConvertTextToUtf8(std::string_view bytes, TextEncoding encoding, bool confirm) {
    if (encoding == kEncodingPlain) encoding = DetectFileEncoding(bytes);
    if (confirm && IsConverted(encoding, kEncodingUtf8) && !Confirm(encoding))
        return {std::string(bytes), kEncodingUtf8};
    return Decode(bytes, encoding);
}

EncodedText ConvertUtf8ToEncoding(std::string_view utf8, TextEncoding encoding, bool withMark) {
    switch (encoding) {
    case kEncodingJis: return EncodeThroughNarrow(utf8, SjisToJis, JisToSjis);
    case kEncodingSjis: return EncodeNarrow(utf8);
    case kEncodingEuc: return EncodeThroughNarrow(utf8, SjisToEuc, EucToSjis);
    case kEncodingUtf16: return EncodeUtf16(utf8, withMark);
    case kEncodingUtf8: return {std::string(withMark ? kUtf8Mark : "").append(utf8)};
    default: return {std::string(utf8)};
    }
}

NarrowText ConvertTextToMbcs(std::string_view bytes, TextEncoding encoding, bool confirm) {
    if (encoding == kEncodingPlain) encoding = DetectFileEncoding(bytes);
    if (encoding >= kEncodingUnsure) return {std::string(bytes), kEncodingBinary};
    if (!IsConverted(encoding, kEncodingSjis) || (confirm && !Confirm(encoding)))
        return {std::string(bytes), kEncodingSjis};
    const DecodedText text = Decode(bytes, encoding);
    EncodedText narrow = EncodeNarrow(text.utf8);
    return {std::move(narrow.bytes), encoding, text.firstLoss || narrow.firstLoss};
}

EncodedText ConvertMbcsToEncoding(std::string_view narrow, TextEncoding encoding) {
    if (!IsConverted(encoding, kEncodingSjis)) return {std::string(narrow)};
    const DecodedText text = Decode(narrow, kEncodingSjis);
    EncodedText encoded = ConvertUtf8ToEncoding(text.utf8, encoding);
    encoded.firstLoss = Earlier(encoded.firstLoss, text.firstLoss);
    return encoded;
}

QString EncodingName(int encoding) {
    switch (encoding) {
    case kEncodingJis: return "JIS";
    case kEncodingSjis: return "ShiftJIS";
    case kEncodingEuc: return "EUC-JP";
    case kEncodingUtf16: return "UTF-16LE";
    case kEncodingUtf8: return "UTF-8";
    default: return "BIN";
    }
}

QString FromUtf8(std::string_view utf8) {
    return QString::fromUtf8(utf8.data(), static_cast<qsizetype>(utf8.size()));
}

QString FromNarrow(std::string_view narrow) {
    return QString::fromStdU16String(plat::FromNarrow(narrow));
}

std::string ToNarrow(const QString& text) {
    return plat::ToNarrow(text.toStdU16String());
}

QString FromUtf8OrNarrow(std::string_view bytes) {
    return plat::IsValidUtf8(bytes) ? FromUtf8(bytes) : FromNarrow(bytes);
}
