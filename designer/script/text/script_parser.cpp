#include "designer/script/text/script_parser.h"

#include "designer/script/text/script_scanner.h"
#include "engine/core/classes/name_key.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

using Kind = Definition::Kind;
using Operator = Definition::Operator;
using ListPlace = Definition::ListPlace;

Operator OperatorOf(int code) {
    switch (code) {
    case Tok::Assign: return Operator::Assign;
    case Tok::Bind: return Operator::Bind;
    case Tok::Append: return Operator::Append;
    default: return Operator::None;
    }
}

class Parser {
public:
    Parser(std::string_view text, const OzrClassManager& classes) : text_(text), scanner_(text, classes) {}

    std::deque<Definition> Parse() {
        Definition& script = definitions_.emplace_back();
        script.whole = {0, text_.size()};
        do ParseStatements(script, Place::InBody);
        while (scanner_.Accept(Tok::CloseBrace));
        return std::move(definitions_);
    }

private:
    enum class Place { InBody, InBareBlock };

    std::string_view TextOf(TextRange range) const { return text_.substr(range.begin, range.Length()); }

    void ParseStatements(Definition& owner, Place place) {
        while (scanner_.Code() != Tok::End && scanner_.Code() != Tok::CloseBrace) {
            const size_t begin = scanner_.Range().begin, blocks = scanner_.CountBlocks();
            const Definition* defined = ParseStatement(owner);
            if (place == Place::InBody)
                owner.statements.push_back(
                    {{begin, scanner_.LastEnd()}, defined, scanner_.CountBlocks() != blocks});
        }
    }

    // False: the text ends inside.
    bool ParseBlock(Definition& owner, Place place) {
        if (level_ >= ScriptScanner::mostLevels) return scanner_.SkipBlock();
        scanner_.Advance();
        level_++;
        ParseStatements(owner, place);
        level_--;
        return scanner_.Accept(Tok::CloseBrace);
    }

    const Definition* ParseStatement(Definition& owner) {
        switch (scanner_.Code()) {
        case Tok::Hash: return SkipDirective(), nullptr;
        case Tok::OpenBrace: return ParseBlock(owner, Place::InBareBlock), nullptr;
        case Tok::Import: return ParseImport(owner);
        case Tok::Package: return ParsePackage(owner);
        case Tok::Class: return ParseClass(owner);
        case Tok::Function: return ParseFunction(owner);
        case Tok::CatchEvent:
        case Tok::PeekEvent: return ParseEventHandler(owner);
        case Tok::Identifier:
            return scanner_.BeginsDeclaration() ? ParseDeclaration(owner) : ParseAssignment(owner);
        default: return scanner_.SkipStatement(), nullptr;
        }
    }

    void SkipDirective() {
        scanner_.AdvanceToName();
        if (!scanner_.Accept(Tok::Identifier)) return;
        if (scanner_.Code() >= Tok::String && scanner_.Code() <= Tok::Integer) scanner_.Advance();
    }

    // One that begins at the present token.
    Definition Begin(Kind kind) const {
        Definition begun;
        begun.kind = kind;
        begun.gapBegin = scanner_.LastEnd();
        begun.whole.begin = scanner_.Range().begin;
        return begun;
    }

    Definition& Add(Definition& owner, Definition&& begun) {
        Definition& added = definitions_.emplace_back(std::move(begun));
        added.parent = &owner;
        added.whole.end = scanner_.LastEnd();
        owner.children.push_back(&added);
        return added;
    }

    bool TakeName(Definition& named) {
        if (scanner_.Code() != Tok::Identifier) return false;
        named.nameAt = scanner_.Range();
        named.name = TextOf(named.nameAt);
        const std::string_view word = scanner_.Text();
        const bool isAscii = std::ranges::all_of(word, [](unsigned char c) { return c < 0x80; });
        named.key = isAscii ? std::string(word) : plat::NarrowFromUtf8(word);
        named.keyHash = HashName(named.key);
        scanner_.Advance();
        named.headEnd = scanner_.LastEnd();
        return true;
    }

    bool TakeBrackets(int opening, std::optional<TextRange>& whole, TextRange& inside) {
        if (scanner_.Code() != opening) return false;
        const size_t begin = scanner_.Range().begin;
        inside = scanner_.SkipBrackets();
        whole = {begin, scanner_.LastEnd()};
        return true;
    }

    bool TakeArguments(Definition& called) {
        return TakeBrackets(Tok::OpenParen, called.parentheses, called.argumentsAt);
    }

    bool TakeValue(Definition& assigned, ScriptScanner::Comma comma) {
        assigned.assigns = OperatorOf(scanner_.Code());
        if (assigned.assigns == Operator::None) return false;
        assigned.operatorAt = scanner_.Range();
        scanner_.Advance();
        assigned.valueAt = scanner_.SkipExpression(comma);
        return true;
    }

    // Code is not looked into.
    Definition* AddWithBody(Definition& owner, Definition&& begun) {
        if (scanner_.Code() != Tok::OpenBrace) return nullptr;
        Definition& added = Add(owner, std::move(begun));
        const size_t begin = scanner_.Range().begin;
        const bool isCode = added.kind == Kind::Function || added.kind == Kind::EventHandler;
        added.isClosed = isCode ? scanner_.SkipBlock() : ParseBlock(added, Place::InBody);
        added.whole.end = added.isClosed ? scanner_.LastEnd() : text_.size();
        added.body = {begin, added.whole.end};
        return &added;
    }

    const Definition* ParseImport(Definition& owner) {
        Definition import = Begin(Kind::Import);
        scanner_.Advance();
        if (TakeName(import)) return &Add(owner, std::move(import));
        import.nameAt = scanner_.Range();
        if (!scanner_.Accept(Tok::String)) return nullptr;
        import.name = TextOf(import.nameAt);
        if (scanner_.Accept(Tok::Comma)) {
            import.valueAt = scanner_.Range();
            if (!scanner_.Accept(Tok::String)) return nullptr;
        }
        return &Add(owner, std::move(import));
    }

    const Definition* ParsePackage(Definition& owner) {
        Definition package = Begin(Kind::Package);
        scanner_.Advance();
        if (!TakeName(package)) return nullptr;
        if (scanner_.Code() != Tok::OpenBrace) return &Add(owner, std::move(package));
        return AddWithBody(owner, std::move(package));
    }

    const Definition* ParseClass(Definition& owner) {
        Definition defined = Begin(Kind::Class);
        scanner_.Advance();
        if (TakeName(defined) && scanner_.Accept(Tok::Extends) && scanner_.Code() == Tok::Identifier) {
            defined.classAt = scanner_.Range();
            defined.className = TextOf(defined.classAt);
            scanner_.Advance();
            return AddWithBody(owner, std::move(defined));
        }
        return scanner_.SkipStatement(), nullptr;
    }

    const Definition* ParseFunction(Definition& owner) {
        Definition function = Begin(Kind::Function);
        scanner_.Advance();
        if (TakeName(function) && TakeArguments(function)) return AddWithBody(owner, std::move(function));
        return scanner_.SkipStatement(), nullptr;
    }

    const Definition* ParseEventHandler(Definition& owner) {
        Definition handler = Begin(Kind::EventHandler);
        handler.name = scanner_.Code() == Tok::CatchEvent ? "catchevent" : "peekevent";
        scanner_.Advance();
        return TakeArguments(handler) ? AddWithBody(owner, std::move(handler)) : nullptr;
    }

    const Definition* ParseAssignment(Definition& owner) {
        Definition assignment = Begin(Kind::Assignment);
        TakeName(assignment);
        if (owner.kind == Kind::Object && TakeValue(assignment, ScriptScanner::Comma::Continues) &&
            scanner_.Code() == Tok::Semicolon) {
            assignment.terminatorAt = scanner_.Range();
            scanner_.Advance();
            return &Add(owner, std::move(assignment));
        }
        scanner_.SkipExpression();
        scanner_.SkipStatement();
        return nullptr;
    }

    const Definition* ParseDeclaration(Definition& owner) {
        Definition object = Begin(Kind::Object);
        TakeType(object);
        TakeName(object);
        Definition* const first = ParseDeclarator(owner, std::move(object));
        for (Definition* last = first; TextOf(last->terminatorAt) == ",";) {
            Definition next = Begin(Kind::Object);
            next.whole.begin = last->whole.end;
            next.className = first->className;
            next.dataClass = first->dataClass;
            if (!TakeName(next)) break;
            next.previousInList = last;
            next.listPlace = ListPlace::Last;
            last->listPlace = last == first ? ListPlace::First : ListPlace::Middle;
            Definition* const added = ParseDeclarator(owner, std::move(next));
            last->nextInList = added;
            last = added;
        }
        return first;
    }

    void TakeType(Definition& object) {
        object.classAt = scanner_.Range();
        object.className = TextOf(object.classAt);
        scanner_.Advance();
        if (scanner_.Code() != Tok::Colon) return;
        object.colonAt = scanner_.Range();
        scanner_.AdvanceToName();
        object.dataClassAt = scanner_.Range();
        object.dataClass = TextOf(object.dataClassAt);
        scanner_.Advance();
    }

    // What follows the name.
    Definition* ParseDeclarator(Definition& owner, Definition&& object) {
        TakeBrackets(Tok::OpenBracket, object.brackets, object.lengthAt);
        TakeArguments(object);
        object.headEnd = scanner_.LastEnd();
        TakeValue(object, ScriptScanner::Comma::Ends);
        if (scanner_.Code() == Tok::OpenBrace) return AddWithBody(owner, std::move(object));
        object.terminatorAt = {scanner_.LastEnd(), scanner_.LastEnd()};
        if (scanner_.Code() == Tok::Semicolon) {
            object.terminatorAt = scanner_.Range();
            scanner_.Advance();
        } else if (scanner_.Code() == Tok::Comma) {
            object.terminatorAt = scanner_.Range();
            scanner_.AdvanceToName();
        }
        return &Add(owner, std::move(object));
    }

    std::string_view text_;
    ScriptScanner scanner_;
    std::deque<Definition> definitions_;
    int level_ = 0;
};

} // namespace

std::deque<Definition> ParseDefinitions(std::string_view text, const OzrClassManager& classes) {
    return Parser(text, classes).Parse();
}
