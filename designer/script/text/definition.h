// One construct of a script, as ranges of its text. It lives until its document parses again.
#pragma once

#include "designer/script/text/text_edit.h"

#include <cstdint>
#include <optional>
#include <string_view>

// The names from the outermost definition down, as the engine has them: in code page 932.
using NamePath = std::vector<std::string>;

struct Definition {
    enum class Kind : uint8_t {
        Script, // the whole text
        Import,
        Package,
        Class,
        Function,
        EventHandler, // catchevent, peekevent
        Object,
        Assignment, // "name = value;" in an object's body; what the name is, the object's class says
    };
    enum class Operator : uint8_t { None, Assign, Bind, Append };  // "=", "&=", "<<"
    enum class ListPlace : uint8_t { Alone, First, Middle, Last }; // in "Label a, b, c;"

    // One that stands directly in a body, whether it defines something or not.
    struct Statement {
        TextRange range;
        const Definition* definition = nullptr; // the first, of a list
        bool hasBlock = false;
    };

    Kind kind = Kind::Script;
    Operator assigns = Operator::None;
    ListPlace listPlace = ListPlace::Alone;
    bool isClosed = true; // its body has its "}"

    std::string_view name;      // as written; of an event handler, its keyword
    std::string_view className; // of an object; the base of a class
    std::string_view dataClass; // behind the colon
    std::string key;            // the name as the engine has it
    uint32_t keyHash = 0;

    TextRange whole;     // a later member of a list begins behind the comma
    size_t gapBegin = 0; // of the blanks and comments in front of it
    TextRange nameAt;
    TextRange classAt, colonAt, dataClassAt; // a list has them once
    std::optional<TextRange> brackets;       // with "[" and "]"
    TextRange lengthAt;                      // the tokens between them
    std::optional<TextRange> parentheses;    // the same, for parameters, arguments and a handler's event
    TextRange argumentsAt;
    size_t headEnd = 0;            // behind name, brackets and parentheses
    TextRange operatorAt, valueAt; // the value from its first token to its last; an import's version
    TextRange terminatorAt;        // ";" or ","
    std::optional<TextRange> body; // with its braces

    const Definition* parent = nullptr;
    const Definition* previousInList = nullptr;
    const Definition* nextInList = nullptr;
    std::vector<const Definition*> children; // in the order of the text; a function has none
    std::vector<Statement> statements;

    bool HasInitialValue() const { return assigns == Operator::Assign || assigns == Operator::Bind; }
    // What becomes an object, or holds some.
    bool IsNamed() const {
        return kind == Kind::Object || kind == Kind::Function || kind == Kind::Package || kind == Kind::Class;
    }
};

// Of an event handler: "catch" takes the event, "through" passes it on.
inline const char* EventOf(const Definition& handler) {
    return handler.name == "catchevent" ? "catch" : "through";
}
