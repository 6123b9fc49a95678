// Evaluates expressions on a small document and shows the nodes as one line of text.
#pragma once

#include "xml/dom/xml_dom.h"
#include "xml/expression/xpath_exception.h"
#include "xml/xpath/xpath_evaluator.h"

#include <gtest/gtest.h>

class XPathTest : public testing::Test {
protected:
    void Load(const char* text) {
        xmlParser parser;
        xmlTextReader reader(text);
        ASSERT_TRUE(parser.Parse(reader)) << parser.GetErrorText();
        document = xmlAdopt(parser.DetachDocument());
    }

    // The first element with that name.
    xmlNode* At(const std::string& name) { return document->GetElementsByTagName(name).Item(0); }

    // Elements as their name with the attribute "id", attributes as @name, texts in quotes, the document as
    // "/".
    static std::string Show(const xmlNode* node) {
        switch (node->nodeType()) {
        case xmlNode::ELEMENT_NODE:
            return node->NodeName() + static_cast<const xmlElement*>(node)->GetAttribute("id");
        case xmlNode::ATTRIBUTE_NODE: return "@" + node->NodeName();
        case xmlNode::TEXT_NODE: return "'" + node->GetNodeValue() + "'";
        case xmlNode::DOCUMENT_NODE: return "/";
        default: return node->NodeName();
        }
    }

    std::string Select(const std::string& expression, xmlNode* context,
                       xmlXPathNSResolver* resolver = nullptr) {
        xmlXPathResult result;
        xmlXPathEvaluator::Evaluate(expression, context, resolver, xmlXPathResult::ANY_TYPE, result);
        std::string shown;
        for (int i = 0; i < result.GetSnapshotLength(); ++i)
            shown += (i ? " " : "") + Show(result.SnapshotItem(i));
        return shown;
    }
    std::string Select(const std::string& expression) { return Select(expression, document.get()); }

    // "code/message at position" of the error that the expression raises.
    std::string Refusal(const std::string& expression) {
        try {
            return "selects " + Select(expression);
        } catch (const xmlXPathException& e) {
            return std::to_string(e.code) + "/" + std::to_string(e.message) + " at " +
                   std::to_string(e.position);
        } catch (const xmlDOMException& e) {
            return "DOM " + std::to_string(e.code) + " at " + std::to_string(e.xpathPosition);
        }
    }

    struct Case {
        std::string expression, expected;
    };

    xmlRef<xmlDocument> document;
};
