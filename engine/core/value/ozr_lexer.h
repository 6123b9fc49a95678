// Cuts script text into tokens. The lexer holds offsets into the caller's text, which must outlive it, and
// copies nothing but string literals.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

// What NextToken returns. Any other byte below 0x80 that starts no token is its own code.
namespace Tok {
enum Code : int {
    End = 0,
    Semicolon = 1,
    OpenBrace = 2,
    CloseBrace = 3,
    Hash = 4,
    StrayByte = 5, // a byte that starts no token and whose code would pass for another token
    Identifier = 6,
    String = 101,
    Number = 102,
    Fixed = 103,
    Integer = 104,
    Boolean = 106,
    Null = 107,

    If = 202,
    Else,
    Do,
    While,
    For,
    In,
    Continue,
    Break,
    Switch,
    Case,
    Default,
    Return,
    Try = 215,
    Catch,
    Throw,
    CatchEvent,
    PeekEvent,
    Var = 221,
    Function,
    Root,   // "//"
    Parent, // "^"
    This,
    Import,
    Package,
    Class,
    Extends,
    Reserved = 250,

    Super = 303,
    PlusPlus = 304,
    MinusMinus,
    Not = 312,
    InstanceOf = 314,
    Star,
    Slash,
    Percent,
    Plus,
    Minus,
    Greater,
    GreaterEqual,
    Less,
    LessEqual,
    NotEqual,
    Equal,
    SameObject,  // "==&"
    OtherObject, // "!=&"
    And,
    Or,
    AndAnd,
    OrOr,
    Question = 333,
    Assign,
    Bind = 336, // "&="
    PlusAssign,
    MinusAssign,
    StarAssign,
    SlashAssign,
    PercentAssign,
    Append, // "<<"
    OpenParen = 344,
    CloseParen = 346,
    OpenBracket = 348,
    CloseBracket,
    Comma,
    Point,
    Colon,
    New,
};
}

struct Token {
    int code = Tok::End;
    uint32_t begin = 0, end = 0; // offsets in the text
};

class OzrLexer {
public:
    enum class Bytes : uint8_t {
        Narrow, // code page 932: a lead byte takes the next byte with it
        Single, // every byte from 0x80 on belongs to a name: UTF-8
    };
    // The text behind "$$name"; without one the word stays a name.
    using ResourceTexts = std::function<std::optional<std::string>(std::string_view name)>;

    // `classKeywords`: package, class, extends and instanceof are keywords
    // (OzrClassManager::HasClassKeywords).
    explicit OzrLexer(std::string_view text, Bytes bytes = Bytes::Narrow, bool classKeywords = true);
    OzrLexer(const OzrLexer&) = delete;
    OzrLexer& operator=(const OzrLexer&) = delete;

    int NextToken();
    // Puts the scanner back to where it stood before the last token, blanks included.
    void UngetToken();

    const Token& Current() const { return token_; }
    // Names, strings without quotes, the digits of numbers, operators; good until the next token is read.
    std::string_view Text() const { return text_; }
    int32_t Integer() const { return integer_; }
    double Number() const { return number_; }

    std::string_view Source() const { return source_; }
    uint32_t Cursor() const { return cursor_; } // just behind the token read last
    void Seek(uint32_t offset) { cursor_ = AtEnd(offset) ? EndOffset() : offset; }
    void Advance(size_t bytes) { Seek(cursor_ + static_cast<uint32_t>(bytes)); }

    // Up to and including the next line end; false at the end of the text.
    bool SkipLine();

    // Raw text. Both leave the cursor at the start of what they found, or where it was.
    bool SkipToText(std::string_view text);
    bool MatchText(std::string_view text); // behind blanks

    ResourceTexts resourceTexts;

private:
    uint32_t EndOffset() const { return static_cast<uint32_t>(source_.size()); }
    bool AtEnd(uint32_t offset) const { return offset >= source_.size(); }
    unsigned char ByteAt(uint32_t offset) const {
        return AtEnd(offset) ? 0 : static_cast<unsigned char>(source_[offset]);
    }
    bool StartsPair(uint32_t offset) const;
    bool StartsWord(uint32_t offset) const;
    bool SkipBlanksAndComments();
    void SkipWord();
    int Finish(int code);
    int ReadOperator(unsigned char first);
    int ReadString();
    int ReadHexadecimal();
    int ReadNumber();
    int ReadWord();
    bool IsMethodNamedLikeKeyword() const; // delete and var, in front of a bracket
    int ReadResourceText();

    std::string_view source_;
    uint32_t cursor_ = 0;
    uint32_t beforeToken_ = 0, beforePrevious_ = 0;
    Token token_;
    std::string_view text_;
    std::string literal_;
    int32_t integer_ = 0;
    double number_ = 0;
    Bytes bytes_;
    bool classKeywords_;
};

// Behind the word of a literal block (csv, xml, ...): its parameters, the raw text and both delimiters.
bool SkipLiteralBlock(OzrLexer& lexer, std::string_view opening, std::string_view closing);
