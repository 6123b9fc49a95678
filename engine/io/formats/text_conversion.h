// Conversions between the character sets that scripts name, into and out of quoted-printable, and of line
// ends.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

enum class Charset : uint8_t { Unknown, Native, Jis, Utf16, EucJp, Utf8, QuotedPrintable };

// A single text ends at its first zero. In a file records go on behind it, and only zeros at the end are
// filling.
enum class TextEnd : uint8_t { FirstZero, LastZeros };

class TextConversion {
public:
    // Two names that nobody knows go together only when they are the same.
    TextConversion(std::string_view source, std::string_view target);

    // Whether there is a way from the source to the target.
    bool IsSupported() const;

    // The text ends at its zeros, unless nothing is to be done. UTF-16 is little-endian, without a mark.
    // A mark that stands in front is left out on the way to a Japanese code. No value when the conversion is
    // not supported.
    std::optional<std::string> Convert(std::string_view text, TextEnd end = TextEnd::FirstZero) const;

private:
    Charset source_, target_;
    bool changesNothing_;
};

// As far as C reads a text.
std::string_view UpToZero(std::string_view text);

std::string EncodeQuotedPrintable(std::string_view bytes);
std::string DecodeQuotedPrintable(std::string_view text);

enum class NewLine : int32_t { CrLf, Lf, Cr };

// Below 0 line ends are removed; modes above NewLine::Cr do not exist.
std::string ConvertNewLines(std::string_view text, int32_t mode, TextEnd textEnd = TextEnd::FirstZero);

// Bytes up to the blank are removed.
void TrimStringLeft(std::string& text);
void TrimStringRight(std::string& text);
