// What an expression can do wrong; texts come from the message catalogue "XPath".
#pragma once

#include <cstdint>

struct xmlXPathException {
    enum Code : int32_t { EXPRESSION_ERR = 51, TYPE_ERR = 52 };

    int32_t code = 0;
    int32_t position = 0; // byte offset in the expression, 0 when there is none
    int32_t message = 0;
};
