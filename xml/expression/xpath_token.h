// Tokens of XPath expressions: what the scanner reads and what compiled programs are made of.
#pragma once

#include <cstdint>
#include <string>

namespace xpath {

// Each kind carries the bit of its class.
enum Class : int32_t {
    NAMES = 0x100,
    LITERALS = 0x200,
    PUNCTUATION = 0x400,
    ARITHMETIC = 0x800,
    LOGICAL = 0x1000,
    COMPARISON = 0x2000,
    PATH = 0x4000,
    AXES = 0x8000,
    NODE_TYPES = 0x10000,
    NODE_SET_FUNCTIONS = 0x20000,
    STRING_FUNCTIONS = 0x40000,
    BOOLEAN_FUNCTIONS = 0x80000,
    NUMBER_FUNCTIONS = 0x100000,
    FUNCTIONS = NODE_SET_FUNCTIONS | STRING_FUNCTIONS | BOOLEAN_FUNCTIONS | NUMBER_FUNCTIONS
};

enum Kind : int32_t {
    NOTHING = 0, // the end of the text, or no token before the first

    NAME = 0x101,
    WILDCARD,

    STRING = 0x201,
    NUMBER,

    OPEN_BRACKET = 0x401,
    CLOSE_BRACKET,
    OPEN_PAREN,
    CLOSE_PAREN,
    COLON = 0x406,
    COMMA,

    MULTIPLY = 0x801,
    DIVIDE,
    MODULO,
    PLUS,
    MINUS,
    NEGATE,

    OR = 0x1001,
    AND,
    UNION,

    EQUAL = 0x2001,
    NOT_EQUAL,
    LESS,
    LESS_EQUAL,
    GREATER,
    GREATER_EQUAL,

    SLASH = 0x4001,
    DOUBLE_SLASH,
    DOT = 0x4004,
    DOUBLE_DOT,
    AT,

    ANCESTOR = 0x8001,
    ANCESTOR_OR_SELF,
    ATTRIBUTE,
    CHILD,
    DESCENDANT,
    DESCENDANT_OR_SELF,
    FOLLOWING,
    FOLLOWING_SIBLING,
    NAMESPACE,
    PARENT,
    PRECEDING,
    PRECEDING_SIBLING,
    SELF,

    COMMENT_TEST = 0x10001,
    NODE_TEST,
    INSTRUCTION_TEST,
    TEXT_TEST,

    LAST = 0x20001,
    POSITION,
    COUNT,
    ID,
    LOCAL_NAME,
    NAMESPACE_URI,
    NODE_NAME,

    TO_STRING = 0x40001,
    CONCAT,
    STARTS_WITH,
    CONTAINS,
    SUBSTRING_BEFORE,
    SUBSTRING_AFTER,
    SUBSTRING,
    STRING_LENGTH,
    NORMALIZE_SPACE,
    TRANSLATE,

    TO_BOOLEAN = 0x80001,
    NOT,
    TRUE_VALUE,
    FALSE_VALUE,
    LANG,

    TO_NUMBER = 0x100001,
    SUM,
    FLOOR,
    CEILING,
    ROUND,

    // Codes that only the parser makes.
    PATH_BLOCK = 0xF00001, // count, steps
    ROOT_STEP,
    UNION_BLOCK = 0xF00004, // count, left operand, count, right operand
    STEP = 0xF00006,        // axis, node test
    PREDICATES,             // count, then a count and an expression for each predicate
    CALL,                   // function, number of arguments, then a count and an expression for each

    // Operators (count, left operand, count, right operand); a higher code binds tighter.
    OP_OR,
    OP_AND,
    OP_EQUAL,
    OP_NOT_EQUAL,
    OP_LESS,
    OP_LESS_EQUAL,
    OP_GREATER,
    OP_GREATER_EQUAL,
    OP_MINUS,
    OP_PLUS,
    OP_MODULO,
    OP_DIVIDE,
    OP_MULTIPLY,
    OP_NEGATE,

    END_OF_PROGRAM
};

} // namespace xpath

struct xmlXPathToken {
    int32_t position = -1; // byte offset in the expression; -1 for tokens that the parser adds
    int32_t kind = xpath::NOTHING;
    int32_t number = 0;
    std::string text;
};
