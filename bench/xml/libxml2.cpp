#include "bench/xml/libxml2.h"

#include <libxml/parser.h>
#include <libxml/tree.h>

OtherDocument* LoadOther(const std::string& text) {
    const int length = static_cast<int>(text.size());
    return reinterpret_cast<OtherDocument*>(
        xmlReadMemory(text.data(), length, nullptr, nullptr, XML_PARSE_HUGE));
}

size_t WriteOther(OtherDocument* document) {
    xmlChar* text = nullptr;
    int length = 0;
    xmlDocDumpMemory(reinterpret_cast<xmlDocPtr>(document), &text, &length);
    xmlFree(text);
    return static_cast<size_t>(length);
}

void FreeOther(OtherDocument* document) {
    xmlFreeDoc(reinterpret_cast<xmlDocPtr>(document));
}
