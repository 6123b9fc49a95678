// Compiles the text of an XPath expression: a location path or a union of them; everything else that the
// language has stands in predicates.
#pragma once

#include "xml/expression/xpath_program.h"
#include "xml/expression/xpath_scanner.h"

class xmlXPathNSResolver;

class xmlXPathParser {
public:
    // Without a resolver there are no namespaces, and prefixes are refused.
    explicit xmlXPathParser(const xmlXPathNSResolver* resolver) : resolver_(resolver) {}

    // Throws xmlXPathException, or xmlDOMException for an unbound prefix.
    xmlXPathProgram Compile(std::string_view text);

private:
    class Nesting;

    void ParseLocationPath();
    void ParsePath();
    void ParseBracketedPath();
    void ParseRelativePath();
    bool ParseSlash();
    void ParseStep();
    void ParseNodeTest(bool usesDefaultNamespace);
    void ParseNameTest(bool usesDefaultNamespace);
    void ParsePredicates();
    void ParsePart(); // an expression with its length before it
    void ParseExpression();
    void ParseOperand();
    void ParseCall();
    void AppendStep(int32_t axis);
    void AppendNoPredicates();
    std::string NamespaceOf(const std::string& prefix) const;

    int32_t Kind() const { return scanner_.Current().kind; }
    bool Is(int32_t classes) const { return Kind() & classes; }
    bool Accept(int32_t kind);
    void Expect(int32_t kind, int32_t message);
    bool AtStep() const;
    [[noreturn]] void Fail(int32_t message) const { Fail(message, scanner_.Position()); }
    [[noreturn]] void Fail(int32_t message, int32_t position) const;

    const xmlXPathNSResolver* resolver_;
    xmlXPathScanner scanner_;
    xmlXPathProgram program_;
    int depth_ = 0;
};
