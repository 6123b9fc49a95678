// A compiled expression: tokens in prefix form, with the length of every nested part before it.
#pragma once

#include "xml/expression/xpath_token.h"

#include <span>
#include <string_view>
#include <vector>

// Reads a program, or a part of it, from front to back.
class xmlXPathReader {
public:
    explicit xmlXPathReader(std::span<const xmlXPathToken> tokens, int32_t position = 0)
        : rest_(tokens), position_(position) {}

    bool AtEnd() const { return rest_.empty(); }
    int32_t PeekKind() const { return AtEnd() ? int32_t{xpath::END_OF_PROGRAM} : rest_.front().kind; }

    // Past the last token it gives one of the kind END_OF_PROGRAM.
    const xmlXPathToken& Next();
    int32_t NextNumber() { return Next().number; }

    // The part whose length comes next.
    xmlXPathReader NextPart();

    // Where the token last read stands in the expression; added tokens share the place of the one before
    // them.
    int32_t Position() const { return position_; }

private:
    std::span<const xmlXPathToken> rest_;
    int32_t position_;
};

class xmlXPathProgram {
public:
    void Append(const xmlXPathToken& token) { tokens_.push_back(token); }
    void AppendCode(int32_t kind) { tokens_.push_back({-1, kind, 0, {}}); }
    void AppendCount(int32_t count) { tokens_.push_back({-1, xpath::NUMBER, count, {}}); }
    void AppendNameTest(std::string prefix, std::string localName, std::string namespaceURI);
    void Append(std::span<xmlXPathToken> moved);

    // A part is everything appended between the two calls; its length stands before it.
    size_t BeginPart();
    void EndPart(size_t begin) { tokens_[begin - 1].number = static_cast<int32_t>(tokens_.size() - begin); }

    // Takes out the tokens from an offset on.
    std::vector<xmlXPathToken> Cut(size_t begin);

    void SetNumber(size_t index, int32_t number) { tokens_[index].number = number; }
    bool IsEmpty() const { return tokens_.empty(); }
    size_t Count() const { return tokens_.size(); }
    void Clear() { tokens_.clear(); }
    xmlXPathReader Read() const { return xmlXPathReader(tokens_); }

private:
    std::vector<xmlXPathToken> tokens_;
};
