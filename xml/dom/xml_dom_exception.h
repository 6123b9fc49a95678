#pragma once

#include "xml/dom/xml_forward.h"

struct xmlDOMErrors {
    static constexpr int INDEX_SIZE_ERR = 1;
    static constexpr int HIERARCHY_REQUEST_ERR = 3;
    static constexpr int WRONG_DOCUMENT_ERR = 4;
    static constexpr int INVALID_CHARACTER_ERR = 5;
    static constexpr int NOT_FOUND_ERR = 8;
    static constexpr int NOT_SUPPORTED_ERR = 9;
    static constexpr int INUSE_ATTRIBUTE_ERR = 10;
    static constexpr int NAMESPACE_ERR = 14;
};

// What every DOM operation raises. It carries no text: the message catalogues hold one for each code.
template <class Text>
class xmlBasicDOMException : public xmlDOMErrors {
public:
    explicit xmlBasicDOMException(int code_, int xpathPosition_ = -1)
        : xpathPosition(xpathPosition_), code(code_) {}

    int xpathPosition; // offset in the text of an XPath expression, -1 for errors of the DOM itself
    int code;
};
