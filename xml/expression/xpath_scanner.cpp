#include "xml/expression/xpath_scanner.h"

#include "platform/base/text/ascii.h"
#include "platform/base/text/codepage.h"
#include "xml/expression/xpath_exception.h"

#include <algorithm>
#include <iterator>

using namespace xpath;

namespace {

struct Word {
    std::string_view text;
    int32_t kind;
};

// Longer spellings stand before their beginnings.
constexpr Word SYMBOLS[] = {{"//", DOUBLE_SLASH},
                            {"/", SLASH},
                            {"..", DOUBLE_DOT},
                            {".", DOT},
                            {"<=", LESS_EQUAL},
                            {"<", LESS},
                            {">=", GREATER_EQUAL},
                            {">", GREATER},
                            {"&lt;=", LESS_EQUAL},
                            {"&lt;", LESS},
                            {"&gt;=", GREATER_EQUAL},
                            {"&gt;", GREATER},
                            {"!=", NOT_EQUAL},
                            {"=", EQUAL},
                            {"(", OPEN_PAREN},
                            {")", CLOSE_PAREN},
                            {"[", OPEN_BRACKET},
                            {"]", CLOSE_BRACKET},
                            {",", COMMA},
                            {":", COLON},
                            {"|", UNION},
                            {"+", PLUS},
                            {"@", AT}};

constexpr Word AXIS_NAMES[] = {{"ancestor", ANCESTOR},
                               {"ancestor-or-self", ANCESTOR_OR_SELF},
                               {"attribute", ATTRIBUTE},
                               {"child", CHILD},
                               {"descendant", DESCENDANT},
                               {"descendant-or-self", DESCENDANT_OR_SELF},
                               {"following", FOLLOWING},
                               {"following-sibling", FOLLOWING_SIBLING},
                               {"namespace", NAMESPACE},
                               {"parent", PARENT},
                               {"preceding", PRECEDING},
                               {"preceding-sibling", PRECEDING_SIBLING},
                               {"self", SELF}};

// Names that mean something before a parenthesis.
constexpr Word CALL_NAMES[] = {{"comment", COMMENT_TEST},
                               {"node", NODE_TEST},
                               {"processing-instruction", INSTRUCTION_TEST},
                               {"text", TEXT_TEST},
                               {"last", LAST},
                               {"position", POSITION},
                               {"count", COUNT},
                               {"id", ID},
                               {"local-name", LOCAL_NAME},
                               {"namespace-uri", NAMESPACE_URI},
                               {"name", NODE_NAME},
                               {"string", TO_STRING},
                               {"concat", CONCAT},
                               {"starts-with", STARTS_WITH},
                               {"contains", CONTAINS},
                               {"substring-before", SUBSTRING_BEFORE},
                               {"substring-after", SUBSTRING_AFTER},
                               {"substring", SUBSTRING},
                               {"string-length", STRING_LENGTH},
                               {"normalize-space", NORMALIZE_SPACE},
                               {"translate", TRANSLATE},
                               {"boolean", TO_BOOLEAN},
                               {"not", NOT},
                               {"true", TRUE_VALUE},
                               {"false", FALSE_VALUE},
                               {"lang", LANG},
                               {"number", TO_NUMBER},
                               {"sum", SUM},
                               {"floor", FLOOR},
                               {"ceiling", CEILING},
                               {"round", ROUND}};

constexpr Word OPERATOR_NAMES[] = {
    {"and", AND}, {"or", OR}, {"mul", MULTIPLY}, {"div", DIVIDE}, {"mod", MODULO}};

template <size_t N>
int32_t Find(const Word (&words)[N], std::string_view text) {
    const Word* found =
        std::find_if(std::begin(words), std::end(words), [&](const Word& w) { return w.text == text; });
    return found == std::end(words) ? int32_t{NOTHING} : found->kind;
}

constexpr int32_t OPERATORS = ARITHMETIC | LOGICAL | COMPARISON;

using plat::IsDigit;
using plat::IsLetter;
bool IsLead(char c) {
    return plat::IsLeadByte(static_cast<unsigned char>(c));
}
bool BeginsName(char c) {
    return IsLetter(c) || c == '_' || IsLead(c);
}
bool ContinuesName(char c) {
    return BeginsName(c) || IsDigit(c) || c == '-';
}

} // namespace

void xmlXPathScanner::Reset(std::string_view text) {
    text_ = text;
    position_ = 0;
    token_ = {};
}

const xmlXPathToken& xmlXPathScanner::NextToken() {
    previous_ = token_.kind;
    token_ = {Position(), NOTHING, 0, {}};
    SkipBlanks();
    if (position_ < text_.size()) token_.kind = ReadKind();
    return token_;
}

bool xmlXPathScanner::Accept(std::string_view expected) {
    if (text_.substr(position_, expected.size()) != expected) return false;
    position_ += expected.size();
    return true;
}

void xmlXPathScanner::SkipBlanks() {
    position_ = std::min(text_.find_first_not_of(" \t\r\n", position_), text_.size());
}

int32_t xmlXPathScanner::ReadKind() {
    char first = text_[position_];
    if (BeginsName(first)) return ReadName();
    if (IsDigit(first)) return ReadNumber();
    if (first == '"' || first == '\'') return ReadString();
    if (Accept("*")) return StarIsWildcard() ? WILDCARD : MULTIPLY;
    if (Accept("-")) return MinusIsUnary() ? NEGATE : MINUS;
    return ReadSymbol();
}

int32_t xmlXPathScanner::ReadSymbol() {
    for (const Word& symbol : SYMBOLS)
        if (Accept(symbol.text)) return symbol.kind;
    char first = text_[position_++];
    Fail(first == '!' || first == '&' ? 101 : 103);
}

int32_t xmlXPathScanner::ReadString() {
    char quote = text_[position_++];
    while (position_ < text_.size()) {
        char c = text_[position_];
        if (c == quote) {
            ++position_;
            return STRING;
        }
        if (c == '\\' && position_ + 1 < text_.size() && text_[position_ + 1] == quote) ++position_;
        size_t length = plat::CharLength(text_, position_);
        token_.text.append(text_, position_, length);
        position_ += length;
    }
    Fail(102);
}

int32_t xmlXPathScanner::ReadNumber() {
    uint32_t value = 0;
    for (; position_ < text_.size() && IsDigit(text_[position_]); ++position_)
        value = value * 10 + static_cast<uint32_t>(text_[position_] - '0');
    token_.number = static_cast<int32_t>(value);
    return NUMBER;
}

int32_t xmlXPathScanner::ReadName() {
    size_t begin = position_;
    while (position_ < text_.size() && ContinuesName(text_[position_]))
        position_ += plat::CharLength(text_, position_);
    std::string_view name = text_.substr(begin, position_ - begin);
    if (Accept("::")) {
        if (int32_t axis = Find(AXIS_NAMES, name)) return axis;
        Fail(104);
    }
    if (text_.substr(position_, 1) == "(")
        if (int32_t kind = Find(CALL_NAMES, name)) return kind;
    if (NameMayBeOperator())
        if (int32_t kind = Find(OPERATOR_NAMES, name)) return kind;
    token_.text = name;
    return NAME;
}

bool xmlXPathScanner::StarIsWildcard() const {
    switch (previous_) {
    case NOTHING:
    case AT:
    case OPEN_PAREN:
    case OPEN_BRACKET:
    case COMMA:
    case COLON:
    case SLASH:
    case DOUBLE_SLASH: return true;
    default: return previous_ & (AXES | OPERATORS);
    }
}

bool xmlXPathScanner::MinusIsUnary() const {
    return previous_ == NOTHING || previous_ == OPEN_PAREN || previous_ == OPEN_BRACKET ||
           previous_ == COMMA || (previous_ & OPERATORS);
}

// An operator follows an operand. The start of the text and "@" count as one, but not the colon of a prefix.
bool xmlXPathScanner::NameMayBeOperator() const {
    return previous_ == NOTHING || previous_ == AT || !StarIsWildcard();
}

void xmlXPathScanner::Fail(int32_t message) const {
    throw xmlXPathException{xmlXPathException::EXPRESSION_ERR, Position(), message};
}
