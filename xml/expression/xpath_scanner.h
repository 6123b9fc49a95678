// Cuts the text of an XPath expression into tokens.
#pragma once

#include "xml/expression/xpath_token.h"

#include <string_view>

class xmlXPathScanner {
public:
    void Reset(std::string_view text);

    // The token stays the current one until the next call; its kind decides how the next bytes are read.
    const xmlXPathToken& NextToken();
    const xmlXPathToken& Current() const { return token_; }
    int32_t Position() const { return static_cast<int32_t>(position_); }

private:
    bool Accept(std::string_view expected);
    void SkipBlanks();
    int32_t ReadKind();
    int32_t ReadSymbol();
    int32_t ReadString();
    int32_t ReadNumber();
    int32_t ReadName();
    bool StarIsWildcard() const;
    bool MinusIsUnary() const;
    bool NameMayBeOperator() const;
    [[noreturn]] void Fail(int32_t message) const;

    std::string_view text_;
    size_t position_ = 0;
    int32_t previous_ = xpath::NOTHING;
    xmlXPathToken token_;
};
