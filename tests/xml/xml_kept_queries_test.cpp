// Queries that keep their answers against ones that look at the tree anew, while it changes under them.
#include "tests/xml/xml_test_texts.h"
#include "xml/dom/xml_tree_walker.h"

#include <random>

namespace {

class ChangingTree {
public:
    ChangingTree() { document_->indexAttributeName = "id"; }

    void Change() {
        xmlNode* node = AnyElement();
        switch (random_() % 10) {
        case 0:
        case 1: return AppendNew(*node, nullptr);
        case 2: return AppendNew(*node, node->firstChild());
        case 3:
            if (node != root_) node->parentNode()->RemoveChild(node)->Release();
            return;
        case 4:
            if (node != root_) root_->InsertBefore(node, random_() % 2 ? root_->firstChild() : nullptr);
            return;
        case 5: return static_cast<xmlElement*>(node)->SetAttribute("id", AnyName());
        case 6:
            if (xmlNode* id = node->GetAttributeNode("id")) id->firstChild()->SetNodeValue(AnyName());
            return;
        case 7:
            if (xmlNode* attribute = node->Attributes().first)
                return static_cast<xmlElement*>(node)->RemoveAttribute(attribute->NodeName());
            return;
        case 8: return static_cast<xmlElement*>(node)->SetAttribute(AnyAttribute(), "1");
        default: node->AppendChild(xmlAdopt(document_->CreateTextNode("t")).get());
        }
    }

    void Compare() {
        xmlNode* parent = AnyElement();
        const std::string name = AnyName();
        std::vector<xmlNode*> children, named, below;
        for (xmlNode* child = parent->firstChild(); child; child = child->nextSibling()) {
            children.push_back(child);
            if (child->NodeName() == name) named.push_back(child);
        }
        for (xmlNode* node = xmlNextNode(parent, parent); node; node = xmlNextNode(node, parent))
            if (node->NodeName() == name) below.push_back(node);
        xmlElement* withId = nullptr;
        for (xmlNode* node : Elements())
            if (!withId && static_cast<xmlElement*>(node)->GetAttribute("id") == name)
                withId = static_cast<xmlElement*>(node);

        kept_ = parent->GetChildNodes();
        ASSERT_EQ(All(kept_), children);
        found_ = static_cast<xmlElement*>(parent)->GetElementsByTagName(name);
        ASSERT_EQ(All(found_), below);
        ASSERT_EQ(document_->GetElementById(name), withId);
        const std::string attribute = AnyAttribute();
        xmlNode* withName = nullptr;
        for (xmlNode* each : parent->Attributes())
            if (!withName && each->NodeName() == attribute) withName = each;
        ASSERT_EQ(parent->GetAttributeNode(attribute), withName);
        const size_t place = random_() % 4;
        ASSERT_EQ(parent->SelectSingleNode(name + "[" + std::to_string(place) + "]"),
                  place < named.size() ? named[place] : nullptr);
    }

private:
    static std::vector<xmlNode*> All(const xmlNodeList& list) {
        std::vector<xmlNode*> all;
        for (xmlNode* node : list) all.push_back(node);
        return all;
    }
    std::string AnyName() { return std::string(1, "abc"[random_() % 3]); }
    std::string AnyAttribute() { return "n" + std::to_string(random_() % 40); }
    std::vector<xmlNode*> Elements() {
        std::vector<xmlNode*> all;
        for (xmlNode* node = root_; node; node = xmlNextNode(node, document_.get()))
            if (node->IsElement()) all.push_back(node);
        return all;
    }
    xmlNode* AnyElement() {
        const auto all = Elements();
        return all[random_() % std::min<size_t>(all.size(), 5)];
    }
    void AppendNew(xmlNode& parent, xmlNode* before) {
        parent.InsertBefore(xmlAdopt(document_->CreateElement(AnyName())).get(), before);
    }

    std::mt19937 random_;
    xmlRef<xmlDocument> document_ = Load<std::string>("<a/>");
    xmlNode* root_ = document_->GetDocumentElement();
    xmlNodeList kept_, found_; // as scripts hold them for a while
};

} // namespace

TEST(xmlKeptQueriesTest, AnswerAsIfTheyLookedAnew) {
    ChangingTree tree;
    for (int i = 0; i < 5'000 && !testing::Test::HasFatalFailure(); ++i) {
        if (i % 3) tree.Change();
        tree.Compare();
    }
}

// The memory of a node that has gone serves the next one of its kind.
TEST(xmlKeptQueriesTest, ForgetTheAttributesOfFreedElements) {
    const xmlRef<xmlDocument> document = Load<std::string>("<a/>");
    for (int i = 0; i < 100; ++i) {
        const auto element = xmlAdopt(document->CreateElement("e"));
        element->SetAttribute("n", std::to_string(i));
        const xmlNodeList texts = element->GetAttributeNode("n")->GetChildNodes();
        ASSERT_EQ(texts.GetLength(), 1);
        ASSERT_EQ(texts.Item(0)->GetNodeValue(), std::to_string(i));
    }
}
