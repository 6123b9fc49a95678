// A text in code page 932 ("multibyte") or UTF-16 ("wide") that gives out both forms.
// Copies share one buffer until one of them changes. Several threads may hold copies, each its own.
#pragma once

#include <compare>
#include <exception>
#include <string>
#include <string_view>

class DualStringBuffer;

class bad_index : public std::exception {
public:
    const char* what() const noexcept override { return "bad index"; }
};

class bad_encoding : public std::exception {
public:
    const char* what() const noexcept override { return "bad encoding"; }
};

// Positions, counts and results are in bytes of a multibyte and in units of a wide string.
// Arguments that are texts come as DualString, into which plain texts turn by themselves.
class DualString {
public:
    enum class Encoding { MultiByte, Wide };

    DualString() = default;
    DualString(const char* text);
    DualString(const char16_t* text);
    DualString(const std::string& text);
    DualString(const std::u16string& text);
    DualString(const DualString& other);
    DualString(DualString&& other) noexcept;
    ~DualString();

    DualString& operator=(const DualString& other);
    DualString& operator=(DualString&& other) noexcept;
    void Assign(char character);
    void Assign(char16_t character);
    void Assign(const DualString& text);
    void Empty();

    // A wide argument makes the string wide; a multibyte one is converted to a wide string's form.
    void Append(char character);
    void Append(char16_t character);
    void Append(const DualString& text);
    void Insert(size_t position, const DualString& text); // behind the end means at the end
    DualString Concat(const DualString& text) const;

    // New characters are zero, for the caller to fill in through MultiByteText or WideText.
    void SetLength(size_t length, Encoding encoding);
    char* MultiByteText(); // null for a wide string
    char16_t* WideText();  // null for a multibyte string

    bool IsEmpty() const;
    bool IsWide() const;

    // The form that the string does not hold is converted once and kept. Valid until the string changes.
    const std::string& GetMultiByte() const;
    const std::u16string& GetWide() const;
    explicit operator const char*() const { return GetMultiByte().c_str(); }
    explicit operator const char16_t*() const { return GetWide().c_str(); }

    char16_t GetAt(int index) const; // wide strings only; 0 behind the last character
    DualString Mid(int position, int count) const;

    // The first place at or behind the start, or -1. Never finds the second byte of a character.
    int Find(char character, int start = 0) const;
    int Find(char16_t character, int start = 0) const;
    int Find(const DualString& text, int start = 0) const;

    // A copy in the arguments' form.
    DualString Replace(std::string_view text, std::string_view replacement) const;
    DualString Replace(std::u16string_view text, std::u16string_view replacement) const;

    // Gives the next token and the place of the delimiter behind it, or the length; -1 when nothing is left.
    int Tokenize(int start, const DualString& delimiters, DualString& token) const;

    // Compares the wide forms when either string is wide, else the bytes.
    bool operator==(const DualString& other) const { return (*this <=> other) == 0; }
    std::strong_ordering operator<=>(const DualString& other) const;

private:
    DualStringBuffer& MakeWritable(Encoding encoding);

    DualStringBuffer* buffer_ = nullptr; // null for an empty text
};
