// Tables of message texts by number, in the languages of the product.
#pragma once

#include "engine/net/sockets/socket_errors.h"
#include "platform/base/text/codepage.h"

#include <algorithm>
#include <string>

struct MessageRow {
    int code;
    const char *japanese, *english; // UTF-8
};

template <size_t Count>
const MessageRow* FindMessage(const MessageRow (&rows)[Count], int code) {
    const auto row =
        std::find_if(std::begin(rows), std::end(rows), [&](const MessageRow& r) { return r.code == code; });
    return row == std::end(rows) ? nullptr : row;
}

inline std::string TextOf(const MessageRow& row, MessageLanguage language) {
    return plat::NarrowFromUtf8(language == MessageLanguage::Japanese ? row.japanese : row.english);
}
