// Tests read and write UTF-8, whatever the width of the document.
#pragma once

#include "xml/dom/xml_dom.h"
#include "xml/text/xml_width.h"

#include <gtest/gtest.h>

inline std::string Utf8(const std::string& text) {
    return plat::Utf8FromNarrow(text);
}
inline std::string Utf8(const std::u16string& text) {
    return plat::Utf8FromWide(text);
}

template <class Text>
xmlRef<xmlBasicDocument<Text>> Load(std::string_view xml) {
    saxBytesReader source(xml);
    xmlBasicParser<Text> parser;
    EXPECT_TRUE(parser.Parse(source)) << parser.GetErrorText();
    return xmlAdopt(parser.DetachDocument());
}

// The code of the exception that the action throws, 0 without one.
template <class Text, class Action>
int ErrorOf(Action action) {
    try {
        action();
    } catch (const xmlBasicDOMException<Text>& error) {
        EXPECT_EQ(error.xpathPosition, -1);
        return error.code;
    }
    return 0;
}

// Both widths of the DOM.
using Widths = testing::Types<std::string, std::u16string>;

// A loaded document with its document element.
template <class Text>
struct Tree {
    explicit Tree(std::string_view xml) : document(Load<Text>(xml)), root(document->GetDocumentElement()) {}

    static Text T(std::string_view utf8) { return xmlFromUtf8<Text>(utf8); }
    xmlBasicNode<Text>* Find(std::string_view path) const {
        xmlBasicNode<Text>* node = document->SelectSingleNode(T(path));
        EXPECT_NE(node, nullptr) << path;
        return node;
    }
    std::string Markup() const { return Utf8(root->GetXML()); }

    xmlRef<xmlBasicDocument<Text>> document;
    xmlBasicElement<Text>* root;
};
