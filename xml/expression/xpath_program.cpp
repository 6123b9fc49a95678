#include "xml/expression/xpath_program.h"

#include <iterator>

const xmlXPathToken& xmlXPathReader::Next() {
    static const xmlXPathToken end{-1, xpath::END_OF_PROGRAM, 0, {}};
    if (rest_.empty()) return end;
    const xmlXPathToken& token = rest_.front();
    rest_ = rest_.subspan(1);
    if (token.position >= 0) position_ = token.position;
    return token;
}

xmlXPathReader xmlXPathReader::NextPart() {
    auto length = static_cast<size_t>(NextNumber());
    xmlXPathReader part(rest_.first(length), position_);
    rest_ = rest_.subspan(length);
    return part;
}

void xmlXPathProgram::Append(std::span<xmlXPathToken> moved) {
    tokens_.insert(tokens_.end(), std::make_move_iterator(moved.begin()),
                   std::make_move_iterator(moved.end()));
}

void xmlXPathProgram::AppendNameTest(std::string prefix, std::string localName, std::string namespaceURI) {
    for (std::string* name : {&prefix, &localName, &namespaceURI})
        tokens_.push_back({-1, xpath::NAME, 0, std::move(*name)});
}

size_t xmlXPathProgram::BeginPart() {
    AppendCount(0);
    return tokens_.size();
}

std::vector<xmlXPathToken> xmlXPathProgram::Cut(size_t begin) {
    auto from = tokens_.begin() + static_cast<std::ptrdiff_t>(begin);
    std::vector<xmlXPathToken> cut(std::make_move_iterator(from), std::make_move_iterator(tokens_.end()));
    tokens_.erase(from, tokens_.end());
    return cut;
}
