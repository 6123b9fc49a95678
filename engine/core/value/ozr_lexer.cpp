#include "engine/core/value/ozr_lexer.h"

#include "engine/core/value/ozr_keywords.h"
#include "platform/base/text/ascii.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/number_text.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr bool IsBlank(unsigned char c) {
    return c == ' ' || c == '\t' || c == '\n' || c == '\r';
}
using plat::IsDigit;
constexpr unsigned char Lower(unsigned char c) {
    return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c;
}
constexpr bool IsNameByte(unsigned char c) {
    return (Lower(c) >= 'a' && Lower(c) <= 'z') || c == '_' || c == '$';
}
constexpr char Unescaped(char c) {
    return c == 'n' ? '\n' : c == 'r' ? '\r' : c == 't' ? '\t' : c;
}
bool EqualsLower(std::string_view word, std::string_view lower) {
    return std::equal(word.begin(), word.end(), lower.begin(), lower.end(),
                      [](unsigned char a, unsigned char b) { return Lower(a) == b; });
}

struct Operator {
    std::string_view text;
    int code;
};

// Of two that begin alike the longer one comes first.
constexpr Operator operators[] = {
    {"!=&", Tok::OtherObject},
    {"!=", Tok::NotEqual},
    {"!", Tok::Not},
    {"#", Tok::Hash},
    {"%=", Tok::PercentAssign},
    {"%", Tok::Percent},
    {"&=", Tok::Bind},
    {"&&", Tok::AndAnd},
    {"&", Tok::And},
    {"(", Tok::OpenParen},
    {")", Tok::CloseParen},
    {"*=", Tok::StarAssign},
    {"*", Tok::Star},
    {"++", Tok::PlusPlus},
    {"+=", Tok::PlusAssign},
    {"+", Tok::Plus},
    {",", Tok::Comma},
    {"--", Tok::MinusMinus},
    {"-=", Tok::MinusAssign},
    {"-", Tok::Minus},
    {".", Tok::Point},
    {"//", Tok::Root},
    {"/=", Tok::SlashAssign},
    {"/", Tok::Slash},
    {":", Tok::Colon},
    {";", Tok::Semicolon},
    {"<=", Tok::LessEqual},
    {"<<", Tok::Append},
    {"<", Tok::Less},
    {"==&", Tok::SameObject},
    {"==", Tok::Equal},
    {"=", Tok::Assign},
    {">=", Tok::GreaterEqual},
    {">", Tok::Greater},
    {"?", Tok::Question},
    {"[", Tok::OpenBracket},
    {"]", Tok::CloseBracket},
    {"^", Tok::Parent},
    {"{", Tok::OpenBrace},
    {"||", Tok::OrOr},
    {"|", Tok::Or},
    {"}", Tok::CloseBrace},
};

constexpr auto MakeFirstOperators() {
    std::array<int8_t, 128> first{};
    first.fill(-1);
    for (int i = static_cast<int>(std::size(operators)) - 1; i >= 0; --i)
        first[static_cast<size_t>(operators[i].text[0])] = static_cast<int8_t>(i);
    return first;
}
constexpr auto firstOperators = MakeFirstOperators();

constexpr OzrKeyword keywords[] = {
    {"abstract", Tok::Reserved},
    {"as", Tok::Reserved},
    {"break", Tok::Break},
    {"case", Tok::Case},
    {"catch", Tok::Catch},
    {"catchevent", Tok::CatchEvent},
    {"class", Tok::Class},
    {"const", Tok::Reserved},
    {"continue", Tok::Continue},
    {"debugger", Tok::Reserved},
    {"default", Tok::Default},
    {"delete", Tok::Reserved},
    {"do", Tok::Do},
    {"else", Tok::Else},
    {"enum", Tok::Reserved},
    {"export", Tok::Reserved},
    {"extends", Tok::Extends},
    {"false", Tok::Boolean},
    {"final", Tok::Reserved},
    {"finally", Tok::Reserved},
    {"for", Tok::For},
    {"function", Tok::Function},
    {"goto", Tok::Reserved},
    {"if", Tok::If},
    {"implements", Tok::Reserved},
    {"import", Tok::Import},
    {"in", Tok::In},
    {"instanceof", Tok::InstanceOf},
    {"interface", Tok::Reserved},
    {"is", Tok::Reserved},
    {"namespace", Tok::Reserved},
    {"native", Tok::Reserved},
    {"new", Tok::New},
    {"null", Tok::Null},
    {"package", Tok::Package},
    {"peekevent", Tok::PeekEvent},
    {"private", Tok::Reserved},
    {"protected", Tok::Reserved},
    {"public", Tok::Reserved},
    {"return", Tok::Return},
    {"static", Tok::Reserved},
    {"super", Tok::Super},
    {"switch", Tok::Switch},
    {"synchronized", Tok::Reserved},
    {"this", Tok::This},
    {"throw", Tok::Throw},
    {"throws", Tok::Reserved},
    {"transient", Tok::Reserved},
    {"true", Tok::Boolean},
    {"try", Tok::Try},
    {"typeof", Tok::Reserved},
    {"use", Tok::Reserved},
    {"var", Tok::Var},
    {"void", Tok::Reserved},
    {"volatile", Tok::Reserved},
    {"while", Tok::While},
    {"with", Tok::Reserved},
};
static_assert(std::is_sorted(std::begin(keywords), std::end(keywords),
                             [](const OzrKeyword& a, const OzrKeyword& b) { return a.word < b.word; }));
constexpr size_t longestKeyword = 12;

int FindKeyword(std::string_view word) {
    if (word.size() > longestKeyword) return Tok::Identifier;
    char lower[longestKeyword];
    std::transform(word.begin(), word.end(), lower, [](char c) { return static_cast<char>(Lower(c)); });
    const std::string_view key(lower, word.size());
    const auto* found =
        std::lower_bound(std::begin(keywords), std::end(keywords), key,
                         [](const OzrKeyword& row, std::string_view k) { return row.word < k; });
    return found != std::end(keywords) && found->word == key ? found->code : int(Tok::Identifier);
}

// Members that were called otherwise in older scripts.
struct Renamed {
    std::string_view old, name; // the old name in lower case
};
constexpr Renamed renamedWords[] = {
    {"matrixdirection", "Layout"}, {"matrixmargin", "LayoutMargin"}, {"matrixcount", "length"}};

std::string_view CurrentName(std::string_view word) {
    if (Lower(word[0]) != 'm') return word;
    for (const Renamed& row : renamedWords) {
        if (EqualsLower(word, row.old)) return row.name;
    }
    return word;
}

} // namespace

bool OzrKeyword::IsReserved() const {
    return code == Tok::Reserved;
}

std::span<const OzrKeyword> OzrKeywords() {
    return keywords;
}

OzrLexer::OzrLexer(std::string_view text, Bytes bytes, bool classKeywords)
    : source_(text.substr(0, text.find_first_of(std::string_view("\0\x1a", 2)))), // where a text ends
      bytes_(bytes),
      classKeywords_(classKeywords) {}

bool OzrLexer::StartsPair(uint32_t offset) const {
    return bytes_ == Bytes::Narrow && plat::IsLeadByte(ByteAt(offset)) && !AtEnd(offset + 1);
}

bool OzrLexer::StartsWord(uint32_t offset) const {
    const unsigned char c = ByteAt(offset);
    return c < 0x80 ? IsNameByte(c) : bytes_ == Bytes::Single || plat::IsLeadByte(c);
}

int OzrLexer::NextToken() {
    beforePrevious_ = beforeToken_;
    beforeToken_ = cursor_;
    text_ = {};
    const bool found = SkipBlanksAndComments();
    token_.begin = cursor_;
    if (!found) return Finish(Tok::End);

    const unsigned char c = ByteAt(cursor_);
    if (StartsWord(cursor_)) return Finish(ReadWord());
    if (c == '"') return Finish(ReadString());
    if (IsDigit(c)) {
        const bool isHexadecimal = c == '0' && Lower(ByteAt(cursor_ + 1)) == 'x';
        return Finish(isHexadecimal ? ReadHexadecimal() : ReadNumber());
    }
    return Finish(ReadOperator(c));
}

int OzrLexer::Finish(int code) {
    token_.code = code;
    token_.end = cursor_;
    return code;
}

void OzrLexer::UngetToken() {
    cursor_ = beforeToken_;
    beforeToken_ = beforePrevious_;
}

bool OzrLexer::SkipBlanksAndComments() {
    while (!AtEnd(cursor_)) {
        if (IsBlank(ByteAt(cursor_))) {
            ++cursor_;
        } else if (source_.compare(cursor_, 2, "/*") == 0) {
            // Every byte counts here: "*" and "/" are never second bytes, and the text may still be UTF-8.
            const size_t end = source_.find("*/", cursor_ + 2);
            cursor_ = end == std::string_view::npos ? EndOffset() : static_cast<uint32_t>(end + 2);
        } else {
            return true;
        }
    }
    return false;
}

int OzrLexer::ReadOperator(unsigned char first) {
    if (first < 0x80 && firstOperators[first] >= 0) {
        for (const Operator* row = &operators[firstOperators[first]]; row != std::end(operators); ++row) {
            if (source_.compare(cursor_, row->text.size(), row->text) != 0) continue;
            cursor_ += static_cast<uint32_t>(row->text.size());
            text_ = row->text;
            return integer_ = row->code;
        }
    }
    text_ = source_.substr(cursor_++, 1);
    integer_ = first;
    return first > Tok::Identifier && first < 0x80 ? int(first) : int(Tok::StrayByte);
}

int OzrLexer::ReadString() {
    literal_.clear();
    ++cursor_;
    while (!AtEnd(cursor_) && source_[cursor_] != '"') {
        const bool isEscaped = source_[cursor_] == '\\';
        if (isEscaped && AtEnd(++cursor_)) break;
        const uint32_t length = StartsPair(cursor_) ? 2 : 1; // the second byte may look like "\\" or a quote
        if (isEscaped && length == 1)
            literal_ += Unescaped(source_[cursor_]);
        else
            literal_.append(source_, cursor_, length);
        cursor_ += length;
    }
    if (!AtEnd(cursor_)) ++cursor_;
    text_ = literal_;
    return Tok::String;
}

int OzrLexer::ReadHexadecimal() {
    uint32_t value = 0;
    for (cursor_ += 2;; ++cursor_) {
        const unsigned char c = Lower(ByteAt(cursor_));
        const bool isLetter = c >= 'a' && c <= 'f';
        if (!isLetter && !IsDigit(c)) break;
        value = value * 16 + static_cast<uint32_t>(isLetter ? c - 'a' + 10 : c - '0');
    }
    text_ = source_.substr(token_.begin, cursor_ - token_.begin);
    number_ = integer_ = static_cast<int32_t>(value);
    return Tok::Integer;
}

int OzrLexer::ReadNumber() {
    constexpr uint32_t mostDigits = 4096;
    while (IsDigit(ByteAt(cursor_)) && cursor_ - token_.begin < mostDigits) ++cursor_;
    if (ByteAt(cursor_) == '.')
        while (IsDigit(ByteAt(++cursor_))) {
        }
    text_ = source_.substr(token_.begin, cursor_ - token_.begin);
    number_ = plat::ParseDouble(text_); // as what fields and files hold, so that equal ones are equal
    if (Lower(ByteAt(cursor_)) == 'f') {
        ++cursor_;
        return Tok::Fixed;
    }
    if (number_ > INT32_MAX || number_ != std::floor(number_)) return Tok::Number;
    integer_ = static_cast<int32_t>(number_);
    return Tok::Integer;
}

void OzrLexer::SkipWord() {
    while (!AtEnd(cursor_) && (StartsWord(cursor_) || IsDigit(ByteAt(cursor_))))
        cursor_ += StartsPair(cursor_) ? 2 : 1;
}

int OzrLexer::ReadWord() {
    SkipWord();
    text_ = CurrentName(source_.substr(token_.begin, cursor_ - token_.begin));
    if (text_.size() > 2 && text_.starts_with("$$")) return ReadResourceText();

    const int code = FindKeyword(text_);
    switch (code) {
    case Tok::Var:
    case Tok::Reserved: return IsMethodNamedLikeKeyword() ? int(Tok::Identifier) : code;
    case Tok::Boolean: integer_ = Lower(text_[0]) == 't'; return code;
    case Tok::Class: return classKeywords_ ? code : int(Tok::Identifier);
    case Tok::Package:
    case Tok::Extends:
    case Tok::InstanceOf: return classKeywords_ ? code : int(Tok::Reserved);
    default: return code;
    }
}

bool OzrLexer::IsMethodNamedLikeKeyword() const {
    if (!EqualsLower(text_, "delete") && !EqualsLower(text_, "var")) return false;
    uint32_t next = cursor_;
    while (IsBlank(ByteAt(next))) ++next;
    return ByteAt(next) == '(';
}

int OzrLexer::ReadResourceText() {
    while (ByteAt(cursor_) == '.' && (StartsWord(cursor_ + 1) || IsDigit(ByteAt(cursor_ + 1)))) {
        ++cursor_;
        SkipWord();
    }
    text_ = source_.substr(token_.begin, cursor_ - token_.begin);
    if (!resourceTexts) return Tok::Identifier;
    auto found = resourceTexts(text_.substr(2));
    if (!found) return Tok::Identifier;
    literal_ = std::move(*found);
    text_ = literal_;
    return Tok::String;
}

bool OzrLexer::SkipLine() {
    const size_t end = source_.find_first_of("\r\n", cursor_);
    if (end == std::string_view::npos) {
        cursor_ = EndOffset();
        return false;
    }
    cursor_ = static_cast<uint32_t>(end + (source_.compare(end, 2, "\r\n") == 0 ? 2 : 1));
    return true;
}

bool OzrLexer::SkipToText(std::string_view text) {
    for (uint32_t at = cursor_; !AtEnd(at); at += StartsPair(at) ? 2 : 1) {
        if (source_.compare(at, text.size(), text) != 0) continue;
        cursor_ = at;
        return true;
    }
    return false;
}

bool OzrLexer::MatchText(std::string_view text) {
    uint32_t at = cursor_;
    while (IsBlank(ByteAt(at))) ++at;
    if (AtEnd(at) || source_.compare(at, text.size(), text) != 0) return false;
    cursor_ = at;
    return true;
}

bool SkipLiteralBlock(OzrLexer& lexer, std::string_view opening, std::string_view closing) {
    if (lexer.MatchText("(")) {
        if (!lexer.SkipToText(")")) return false;
        lexer.Advance(1);
    }
    if (!lexer.MatchText(opening)) return false;
    lexer.Advance(opening.size());
    if (!lexer.SkipToText(closing)) return false;
    lexer.Advance(closing.size());
    return true;
}
