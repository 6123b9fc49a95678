#include "tests/xml/xml_test_texts.h"

#include <functional>
#include <random>

template <class Width>
class xmlNodeTest : public testing::Test {};
TYPED_TEST_SUITE(xmlNodeTest, Widths);

TYPED_TEST(xmlNodeTest, MovesNodesAndKeepsTheChainWhole) {
    Tree<TypeParam> t("<r><a/><b/><c><d/></c></r>");
    auto* root = t.root;
    auto *a = t.Find("//a"), *b = t.Find("//b"), *c = t.Find("//c"), *d = t.Find("//d");

    EXPECT_EQ(root->AppendChild(a), a);
    EXPECT_EQ(t.Markup(), "<r><b/><c><d/></c><a/></r>");
    root->InsertBefore(d, b);
    EXPECT_EQ(t.Markup(), "<r><d/><b/><c/><a/></r>");
    root->InsertBefore(b, b);
    root->ReplaceChild(b, b);
    EXPECT_EQ(t.Markup(), "<r><d/><b/><c/><a/></r>");
    EXPECT_EQ(root->ReplaceChild(a, d), a); // d is freed
    EXPECT_EQ(t.Markup(), "<r><a/><b/><c/></r>");
    c->AppendChild(a);
    root->ReplaceChild(a, c); // a child takes its parent's place
    EXPECT_EQ(t.Markup(), "<r><b/><a/></r>");
    EXPECT_EQ(root->firstChild()->nextSibling(), root->lastChild());
    EXPECT_EQ(root->lastChild()->previousSibling(), root->firstChild());
    EXPECT_EQ(root->firstChild()->previousSibling(), nullptr);
    EXPECT_EQ(t.document->orphanCount(), 0);
}

TYPED_TEST(xmlNodeTest, RefusesWhatDoesNotFitAndChangesNothing) {
    using Error = xmlDOMErrors;
    Tree<TypeParam> t("<r><a><b/></a>text</r>");
    auto& document = *t.document;
    auto *root = t.root, *other = root;
    auto *a = t.Find("//a"), *b = t.Find("//b");
    auto stranger = Load<TypeParam>("<s/>");
    other = stranger->GetDocumentElement();
    auto attribute = xmlAdopt(document.CreateAttribute(t.T("n")));
    auto text = xmlAdopt(document.CreateTextNode(t.T("t")));
    auto fragment = xmlAdopt(document.CreateDocumentFragment());

    const std::pair<int, std::function<void()>> cases[] = {
        {Error::NOT_FOUND_ERR, [&] { root->AppendChild(nullptr); }},
        {Error::NOT_FOUND_ERR, [&] { root->InsertBefore(text.get(), b); }},
        {Error::NOT_FOUND_ERR, [&] { root->RemoveChild(b); }},
        {Error::NOT_FOUND_ERR, [&] { root->ReplaceChild(text.get(), nullptr); }},
        {Error::WRONG_DOCUMENT_ERR, [&] { root->AppendChild(other); }},
        {Error::WRONG_DOCUMENT_ERR, [&] { root->ReplaceChild(other, a); }},
        {Error::HIERARCHY_REQUEST_ERR, [&] { root->AppendChild(attribute.get()); }},
        {Error::HIERARCHY_REQUEST_ERR, [&] { root->AppendChild(root); }},
        {Error::HIERARCHY_REQUEST_ERR, [&] { b->AppendChild(a); }},
        {Error::HIERARCHY_REQUEST_ERR, [&] { b->AppendChild(b); }},
        {Error::HIERARCHY_REQUEST_ERR, [&] { document.AppendChild(text.get()); }},
        {Error::HIERARCHY_REQUEST_ERR, [&] { document.AppendChild(fragment.get()); }},
        {Error::HIERARCHY_REQUEST_ERR, [&] { root->lastChild()->AppendChild(text.get()); }},
        {Error::NOT_SUPPORTED_ERR, [&] { document.CloneNode(true); }},
        {Error::NOT_SUPPORTED_ERR, [&] { document.ImportNode(stranger.get(), true); }},
        {Error::NOT_FOUND_ERR, [&] { document.ImportNode(nullptr, true); }},
    };
    for (size_t index = 0; index < std::size(cases); ++index)
        EXPECT_EQ(ErrorOf<TypeParam>(cases[index].second), cases[index].first) << "case " << index;
    EXPECT_EQ(t.Markup(), "<r><a><b/></a>text</r>");
    EXPECT_EQ(document.orphanCount(), 3);
}

TYPED_TEST(xmlNodeTest, FragmentsHandOverTheirChildren) {
    Tree<TypeParam> t("<r><a/><b/></r>");
    auto fragment = xmlAdopt(t.document->CreateDocumentFragment());
    const auto fill = [&] {
        for (const char* name : {"x", "y"})
            xmlAdopt(fragment->AppendChild(t.document->CreateElement(t.T(name))));
    };
    fill();
    t.root->InsertBefore(fragment.get(), t.Find("//b"));
    EXPECT_EQ(t.Markup(), "<r><a/><x/><y/><b/></r>");
    EXPECT_EQ(fragment->firstChild(), nullptr);
    fill();
    t.root->ReplaceChild(fragment.get(), t.Find("//a"));
    EXPECT_EQ(t.Markup(), "<r><x/><y/><x/><y/><b/></r>");
    fill();
    EXPECT_EQ(Utf8(xmlAdopt(fragment->CloneNode(true))->GetXML()), "<x/><y/>");
}

TYPED_TEST(xmlNodeTest, CopiesTreesWithinAndBetweenDocuments) {
    const std::string markup =
        "<p:r xmlns:p=\"u\" a=\"1\" p:b=\"2\"><q>t<!--c--><![CDATA[d]]><?i j?></q><s/>t</p:r>";
    Tree<TypeParam> t(markup);
    EXPECT_EQ(Utf8(xmlAdopt(t.root->CloneNode(true))->GetXML()), markup);
    EXPECT_EQ(Utf8(xmlAdopt(t.root->CloneNode(false))->GetXML()), "<p:r xmlns:p=\"u\" a=\"1\" p:b=\"2\"/>");

    auto target = Load<TypeParam>("<t/>");
    auto copy = xmlAdopt(target->ImportNode(t.root, true));
    t.document = {};
    target->GetDocumentElement()->AppendChild(copy.get());
    EXPECT_EQ(Utf8(target->GetContentXML()), "<t>" + markup + "</t>");
    EXPECT_EQ(copy->LocalName(), t.T("r"));

    auto attribute = xmlAdopt(target->ImportNode(copy->GetAttributes()->Item(1), true));
    EXPECT_EQ(attribute->GetNodeValue(), t.T("1"));
    EXPECT_EQ(attribute->parentNode(), nullptr);
}

TYPED_TEST(xmlNodeTest, GathersAndNormalizesTexts) {
    Tree<TypeParam> t("<r>a<!--b-->c<e>d</e><?p no?></r>");
    EXPECT_EQ(t.root->GetText(), t.T("abcd"));

    t = Tree<TypeParam>("<r><e/> </r>");
    for (const char* text : {"x", "y", " "}) {
        auto node = xmlAdopt(t.document->CreateTextNode(t.T(text)));
        t.root->InsertBefore(node.get(), t.Find("//e"));
    }
    xmlRef<xmlBasicNode<TypeParam>> first(t.root->firstChild());
    t.root->Normalize();
    // The blank text after two others takes them in before its turn comes.
    EXPECT_EQ(t.Markup(), "<r>xy <e/></r>");
    EXPECT_EQ(t.root->firstChild()->nextSibling(), t.root->lastChild());
    EXPECT_EQ(first->NodeValue(), t.T("x"));
}

TYPED_TEST(xmlNodeTest, AnswersQueries) {
    Tree<TypeParam> t("<r id='0'><a id='1'/><a ID='2'><a/></a><n:a xmlns:n='u'/></r>");
    auto& document = *t.document;
    EXPECT_EQ(document.GetElementsByTagName(t.T("a")).size(), 3u);
    EXPECT_EQ(document.GetElementsByTagName(t.T("r")).size(), 1u);
    EXPECT_EQ(document.GetElementsByTagName(t.T("*")).size(), 0u);
    EXPECT_EQ(document.GetElementsByTagNameNS(t.T("u"), t.T("a")).size(), 1u);
    EXPECT_EQ(t.root->GetElementsByTagName(t.T("r")).size(), 0u);
    EXPECT_EQ(document.GetElementById(t.T("1")), nullptr);
    EXPECT_EQ(document.GetElementById(t.T("2")), t.Find("/r/a[1]"));
    EXPECT_EQ(document.GetElementById(t.T("")), t.root);
    document.indexAttributeName = t.T("id");
    EXPECT_EQ(document.GetElementById(t.T("1")), t.Find("/r/a[0]"));
}

// The life of trees

namespace {

class CountedElement : public xmlElement {
public:
    CountedElement() { ++alive; }
    ~CountedElement() override { --alive; }
    static int alive;
};
int CountedElement::alive = 0;

class xmlLifeTest : public testing::Test {
protected:
    xmlLifeTest() {
        RegisterElementFactoryWithCodes(0, 0, "e", []() -> xmlElement* { return new CountedElement; });
    }
    ~xmlLifeTest() override {
        ClearXmlRegistries();
        EXPECT_EQ(CountedElement::alive, 0);
    }
};

} // namespace

TEST_F(xmlLifeTest, AnyHolderKeepsTheWholeTree) {
    auto document = Load<std::string>("<e><e a='1'><e>t</e></e></e>");
    xmlRef<xmlNode> text(document->SelectSingleNode("//e/e/#text"));
    document = {};
    EXPECT_EQ(CountedElement::alive, 3);
    // The document goes on as long as a node taken out of it is held.
    auto inner =
        xmlAdopt(text->ownerDocument()->GetDocumentElement()->RemoveChild(text->parentNode()->parentNode()));
    text = {};
    EXPECT_EQ(CountedElement::alive, 3);
    xmlRef<xmlNamedNodeMap> map(inner->GetAttributes());
    xmlRef<xmlNode> value(map->Item(0)->firstChild());
    inner = {};
    EXPECT_EQ(CountedElement::alive, 3);
    map = {};
    EXPECT_EQ(value->ownerDocument()->orphanCount(), 1);
    value = {};
    EXPECT_EQ(CountedElement::alive, 0);
}

TEST_F(xmlLifeTest, DetachedTreesGoWhenNobodyHoldsThem) {
    auto document = Load<std::string>("<e><e/><e><e/></e></e>");
    xmlElement* root = document->GetDocumentElement();
    xmlAdopt(document->CreateElement("e"));
    EXPECT_EQ(CountedElement::alive, 4);
    root->RemoveChild(root->firstChild())->Release();
    EXPECT_EQ(CountedElement::alive, 3);

    xmlRef<xmlNode> leaf(root->firstChild()->firstChild());
    xmlAdopt(root->RemoveChild(root->firstChild()));
    EXPECT_EQ(CountedElement::alive, 3);
    // Nobody holds what the leaf leaves behind: it goes with the document.
    root->AppendChild(leaf.get());
    leaf = {};
    EXPECT_EQ(CountedElement::alive, 3);
    EXPECT_EQ(document->orphanCount(), 1);
}

TEST_F(xmlLifeTest, ListsOfDetachedNodesAreLetGoInAnyOrder) {
    auto document = Load<std::string>("<r><e><e/><e><e/></e><e/></e></r>");
    std::vector<xmlRef<xmlNode>> held;
    for (xmlNode* node : document->GetElementsByTagName("e")) held.emplace_back(node);
    xmlElement* root = document->GetDocumentElement();
    xmlAdopt(root->RemoveChild(root->firstChild()));
    for (const size_t index : {0, 3, 1, 4}) {
        held[index] = {};
        xmlRef<xmlNode> again(held[2]->parentNode());
        EXPECT_EQ(CountedElement::alive, 5);
    }
    held.clear();
    EXPECT_EQ(CountedElement::alive, 0);
}

// With a call for each level, or a walk for each node that is let go, this would crash or take minutes.
TEST_F(xmlLifeTest, DeepAndLargeTreesAreNoTrouble) {
    constexpr int levels = 300'000;
    std::string xml;
    for (int level = 0; level < levels; ++level) xml += "<e>";
    xml += "deep";
    for (int level = 0; level < levels; ++level) xml += "</e>";
    auto document = Load<std::string>(xml);
    EXPECT_EQ(document->GetText(), "deep");
    EXPECT_EQ(document->GetContentXML(), xml);
    auto copy = xmlAdopt(document->GetDocumentElement()->CloneNode(true));
    EXPECT_FALSE(copy->IsUnreferenced());
    copy = {};
    EXPECT_EQ(CountedElement::alive, levels);
    auto all = document->GetElementsByTagName("e");
    xmlAdopt(document->RemoveChild(document->GetDocumentElement()));
    document = {};
    EXPECT_EQ(CountedElement::alive, levels);
}

TEST_F(xmlLifeTest, RandomChangesNeitherLeakNorFreeTooEarly) {
    std::mt19937 random(1);
    const auto below = [&](size_t count) { return random() % count; };
    for (int round = 0; round < 100; ++round) {
        std::vector<xmlRef<xmlNode>> held{xmlRef<xmlNode>(Load<std::string>("<e/>")->GetDocumentElement())};
        for (int step = 0; step < 200 && !held.empty(); ++step) {
            xmlNode* node = held[below(held.size())].get();
            xmlNode* other = held[below(held.size())].get();
            switch (below(7)) {
            case 0: held.push_back(xmlAdopt<xmlNode>(node->ownerDocument()->CreateElement("e"))); break;
            case 1: ErrorOf<std::string>([&] { node->AppendChild(other); }); break;
            case 2: ErrorOf<std::string>([&] { node->InsertBefore(other, node->lastChild()); }); break;
            case 3:
                if (node->firstChild()) held.push_back(xmlAdopt(node->RemoveChild(node->firstChild())));
                break;
            case 4:
                if (node->GetParentNode()) held.emplace_back(node->GetParentNode());
                break;
            case 5:
                if (node->IsElement()) static_cast<xmlElement*>(node)->SetAttribute("a", "1");
                if (!node->Attributes().empty()) held.emplace_back(node->Attributes().first);
                break;
            default: held.erase(held.begin() + static_cast<std::ptrdiff_t>(below(held.size())));
            }
        }
        held.clear();
        ASSERT_EQ(CountedElement::alive, 0) << "round " << round;
    }
}
