// The words that the language keeps for itself.
#pragma once

#include <span>
#include <string_view>

struct OzrKeyword {
    std::string_view word; // in lower case
    int code;              // its token

    bool IsReserved() const; // for later: the language does not use it
};

std::span<const OzrKeyword> OzrKeywords(); // in the order of the alphabet
