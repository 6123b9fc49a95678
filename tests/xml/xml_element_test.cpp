#include "tests/xml/xml_test_texts.h"

#include <functional>

template <class Width>
class xmlElementTest : public testing::Test {};
TYPED_TEST_SUITE(xmlElementTest, Widths);

TYPED_TEST(xmlElementTest, ChangesAttributesAndKeepsTheirOrder) {
    Tree<TypeParam> t("<r a='1' b='2' c='3'/>");
    const auto T = t.T;
    t.root->SetAttribute(T("a"), T("one"));
    t.root->SetAttribute(T("d"), T("4"));
    t.root->RemoveAttribute(T("b"));
    EXPECT_EQ(t.Markup(), "<r a=\"one\" c=\"3\" d=\"4\"/>");
    EXPECT_EQ(t.root->GetAttribute(T("b")), T(""));
    EXPECT_FALSE(t.root->HasAttribute(T("b")));

    auto fresh = xmlAdopt(t.document->CreateAttribute(T("a")));
    ASSERT_NE(fresh->firstChild(), nullptr);
    EXPECT_EQ(fresh->firstChild(), fresh->lastChild());
    EXPECT_EQ(fresh->GetValue(), T(""));
    fresh->SetValue(T("new"));
    auto old = xmlAdopt(t.root->SetAttributeNode(fresh.get()));
    EXPECT_EQ(old->GetValue(), T("one"));
    EXPECT_EQ(old->ownerElement(), nullptr);
    EXPECT_EQ(fresh->ownerElement(), t.root);
    EXPECT_EQ(t.Markup(), "<r c=\"3\" d=\"4\" a=\"new\"/>");
    // Setting it once more replaces it by itself.
    EXPECT_EQ(xmlAdopt(t.root->SetAttributeNode(fresh.get())).get(), fresh.get());
    EXPECT_EQ(xmlAdopt(t.root->RemoveAttributeNode(fresh.get())).get(), fresh.get());
    EXPECT_EQ(t.Markup(), "<r c=\"3\" d=\"4\"/>");
}

TYPED_TEST(xmlElementTest, ShowsValuesAsTextNodes) {
    Tree<TypeParam> t("<r a='1' b='2'/>");
    const auto T = t.T;
    auto* a = t.root->GetAttributeNode(T("a"));
    xmlRef<xmlBasicNode<TypeParam>> text(a->firstChild());
    EXPECT_EQ(text->NodeValue(), T("1"));
    a->SetValue(T("one")); // somebody holds the old text
    EXPECT_EQ(text->NodeValue(), T("1"));
    EXPECT_EQ(text->parentNode(), nullptr);
    a->AppendChild(text.get());
    EXPECT_EQ(t.Markup(), "<r a=\"one1\" b=\"2\"/>");
    while (a->firstChild()) a->RemoveChild(a->firstChild())->Release();
    EXPECT_EQ(a->GetValue(), T(""));

    auto* map = t.root->GetAttributes();
    EXPECT_EQ(map->Item(1)->GetNodeValue(), T("2"));
    t.root->SetAttribute(T("c"), T("3"));
    t.root->RemoveAttribute(T("a"));
    EXPECT_EQ(map->GetLength(), 2);
    EXPECT_EQ(map->Item(1)->GetNodeValue(), T("3"));
}

TYPED_TEST(xmlElementTest, RefusesAttributesThatDoNotFit) {
    using Error = xmlDOMErrors;
    Tree<TypeParam> t("<r a='1'><e a='2'/>text</r>");
    Tree<TypeParam> stranger("<s a='3'/>");
    const auto T = t.T;
    auto* e = static_cast<xmlBasicElement<TypeParam>*>(t.root->firstChild());
    auto loose = xmlAdopt(t.document->CreateAttribute(T("a")));
    const std::pair<int, std::function<void()>> cases[] = {
        {Error::INVALID_CHARACTER_ERR, [&] { t.root->SetAttribute(T("1a"), T("")); }},
        {Error::INVALID_CHARACTER_ERR, [&] { t.root->SetAttributeNS(T("u"), T("p a"), T("")); }},
        {Error::NAMESPACE_ERR, [&] { t.root->SetAttributeNS(T("u"), T("xml:a"), T("")); }},
        {Error::NOT_FOUND_ERR, [&] { t.root->RemoveAttribute(T("b")); }},
        {Error::NOT_FOUND_ERR, [&] { t.root->RemoveAttributeNS(T("u"), T("a")); }},
        {Error::NOT_FOUND_ERR, [&] { t.root->RemoveAttributeNode(loose.get()); }},
        {Error::NOT_FOUND_ERR, [&] { t.root->SetAttributeNode(nullptr); }},
        {Error::WRONG_DOCUMENT_ERR,
         [&] { t.root->SetAttributeNode(stranger.root->GetAttributeNode(T("a"))); }},
        {Error::INUSE_ATTRIBUTE_ERR, [&] { t.root->SetAttributeNode(e->GetAttributeNode(T("a"))); }},
        {Error::HIERARCHY_REQUEST_ERR, [&] { t.root->GetAttributes()->SetNamedItem(e); }},
        {Error::HIERARCHY_REQUEST_ERR,
         [&] { t.root->lastChild()->GetAttributes()->SetNamedItem(loose.get()); }},
    };
    for (size_t index = 0; index < std::size(cases); ++index)
        EXPECT_EQ(ErrorOf<TypeParam>(cases[index].second), cases[index].first) << "case " << index;
    EXPECT_EQ(t.Markup(), "<r a=\"1\"><e a=\"2\"/>text</r>");
}

TYPED_TEST(xmlElementTest, ResolvesNamespaces) {
    Tree<TypeParam> t("<r xmlns='d' xmlns:p='u1'><p:a p:n='1'><b xmlns:p='u2' xmlns:q='u1'>t</b></p:a></r>");
    const auto T = t.T;
    auto* a = static_cast<xmlBasicElement<TypeParam>*>(t.Find("//p:a"));
    auto* b = static_cast<xmlBasicElement<TypeParam>*>(t.Find("//b"));
    EXPECT_EQ(a->LookupNamespaceURI(T("p")), T("u1"));
    EXPECT_EQ(a->LookupPrefix(T("u1")), T("p"));
    EXPECT_EQ(b->LookupNamespaceURI(T("p")), T("u2"));
    EXPECT_EQ(b->LookupPrefix(T("u1")), T("q"));
    EXPECT_EQ(b->firstChild()->LookupPrefix(T("u2")), T("p"));
    EXPECT_EQ(b->LookupNamespaceURI(T("")), T("d"));
    EXPECT_EQ(b->LookupNamespaceURI(T("z")), T(""));
    EXPECT_EQ(t.document->LookupNamespaceURI(T("p")), T("u1"));
    EXPECT_EQ(a->GetAttributeNS(T("u1"), T("n")), T("1"));
    EXPECT_EQ(a->GetAttributeNodeNS(T("u1"), T("n"))->LookupPrefix(T("u1")), T("p"));
    b->RemoveAttributeNS(T("http://www.w3.org/2000/xmlns/"), T("q"));
    EXPECT_EQ(b->LookupPrefix(T("u1")), T("")); // p means something else here

    b->SetPrefix(T("p"));
    EXPECT_EQ(b->GetNodeName(), T("p:b"));
    EXPECT_EQ(b->GetNamespaceURI(), T("u2"));
    EXPECT_EQ(ErrorOf<TypeParam>([&] { b->SetPrefix(T("z")); }), xmlDOMErrors::NAMESPACE_ERR);
    EXPECT_EQ(ErrorOf<TypeParam>([&] { b->SetPrefix(T("")); }), xmlDOMErrors::INVALID_CHARACTER_ERR);

    // Without a prefix the attribute takes the one that the document element gives its namespace.
    a->SetAttributeNS(T("u1"), T("m"), T("2"));
    a->SetAttributeNS(T("u1"), T("p:n"), T("3"));
    a->SetAttributeNS(T(""), T("plain"), T("4"));
    EXPECT_EQ(Utf8(xmlAdopt(a->CloneNode(false))->GetXML()), "<p:a p:n=\"3\" p:m=\"2\" plain=\"4\"/>");
}

TYPED_TEST(xmlElementTest, ChecksNames) {
    const auto T = [](const char* text) { return xmlFromUtf8<TypeParam>(text); };
    for (const char* name : {"a", "_", ":", "a:b:c", "a.-1", "漢字", "ひらがな", "カタカナー"})
        EXPECT_TRUE(IsValidXmlName(T(name))) << name;
    for (const char* name : {"", "1a", "-a", ".a", "a b", "a\n", "ーカ", "ａ", "a<"})
        EXPECT_FALSE(IsValidXmlName(T(name))) << name;
    EXPECT_FALSE(IsValidXmlNCName(T("a:b")));

    auto& dom = xmlBasicDOMImplementation<TypeParam>::Instance();
    const struct {
        const char *uri, *name;
        int error;
    } cases[] = {
        {"", "a", 0},
        {"", "p:a", xmlDOMErrors::NAMESPACE_ERR},
        {"", "1", xmlDOMErrors::INVALID_CHARACTER_ERR},
        {"u", "xml:a", xmlDOMErrors::NAMESPACE_ERR},
        {"http://www.w3.org/XML/1998/namespace", "xml:a", 0},
        {"u", "xmlns", xmlDOMErrors::NAMESPACE_ERR},
        {"http://www.w3.org/2000/xmlns/", "xmlns", 0},
    };
    for (const auto& [uri, name, error] : cases)
        EXPECT_EQ(ErrorOf<TypeParam>([&] { xmlAdopt(dom.CreateDocument(T(uri), T(name))); }), error)
            << uri << name;

    // Blanks do not lead to names that are known already.
    const auto document = xmlAdopt(dom.CreateDocument(T("u v"), T("a")));
    EXPECT_EQ(ErrorOf<TypeParam>([&] { xmlAdopt(document->CreateElement(T("u v a"))); }),
              xmlDOMErrors::INVALID_CHARACTER_ERR);
    EXPECT_EQ(ErrorOf<TypeParam>([&] { xmlAdopt(document->CreateElementNS(T("u"), T("v a"))); }),
              xmlDOMErrors::INVALID_CHARACTER_ERR);

    EXPECT_TRUE(dom.HasFeature(T("XML"), T("1.0")) && dom.HasFeature(T("Dom"), T("")));
    EXPECT_FALSE(dom.HasFeature(T("xml"), T("2.0")) || dom.HasFeature(T("html"), T("")));
}

TYPED_TEST(xmlElementTest, EditsCharacterDataByUtf16Units) {
    Tree<TypeParam> t("<r>あいう</r>");
    const auto T = t.T;
    auto* text = static_cast<xmlBasicText<TypeParam>*>(t.root->firstChild());
    EXPECT_EQ(text->GetLength(), 3);
    EXPECT_EQ(text->SubstringData(1, 1), T("い"));
    EXPECT_EQ(text->SubstringData(1, -1), T("いう"));
    text->InsertData(3, T("え"));
    text->DeleteData(0, 1);
    text->ReplaceData(1, 1, T("ー"));
    EXPECT_EQ(t.Markup(), "<r>いーえ</r>");
    for (const int offset : {4, -1})
        EXPECT_EQ(ErrorOf<TypeParam>([&] { text->SubstringData(offset, 0); }), xmlDOMErrors::INDEX_SIZE_ERR);

    auto tail = xmlAdopt(text->SplitText(1));
    EXPECT_EQ(text->nextSibling(), tail.get());
    EXPECT_EQ(tail->GetNodeValue(), T("ーえ"));
    EXPECT_EQ(xmlAdopt(tail->SplitText(2))->GetNodeValue(), T(""));
    EXPECT_EQ(ErrorOf<TypeParam>([&] { text->SplitText(2); }), xmlDOMErrors::INDEX_SIZE_ERR);
}

TEST(xmlElementWideTest, KeepsWhatTheNarrowTextsLack) {
    Tree<std::u16string> t("<한글>a𠮷</한글>");
    auto* text = static_cast<xmlTextW*>(t.root->firstChild());
    EXPECT_EQ(text->GetLength(), 3);
    EXPECT_EQ(text->SubstringData(1, 1), std::u16string(1, u'\xD842'));
    EXPECT_EQ(t.Markup(), "<한글>a𠮷</한글>");
}

// Registered names

namespace {

class Shape : public xmlElement {};
class OtherShape : public xmlElement {};

} // namespace

TEST(xmlRegistryTest, BuildsRegisteredClassesAndNumbersNames) {
    RegisterNamespaceCode(334, "shapes");
    RegisterNamespaceCode(335, "links");
    RegisterElementFactoryWithCodes(334, 1, "rect", []() -> xmlElement* { return new Shape; });
    RegisterElementFactoryWithCodes(335, 2, "rect", []() -> xmlElement* { return new OtherShape; });
    RegisterAttributeCode(334, 18, "id");
    RegisterAttributeCode(335, 7, "href");

    Tree<std::string> t(
        "<r xmlns:s='shapes' xmlns:l='links'><rect/><s:rect id='a' l:href='b' s:href='c'/></r>");
    const auto* last = static_cast<xmlElement*>(t.root->firstChild());
    EXPECT_EQ(last->nameCode(), 2);
    EXPECT_NE(dynamic_cast<const OtherShape*>(last), nullptr);
    const auto* shape = static_cast<xmlElement*>(t.root->lastChild());
    EXPECT_EQ(shape->namespaceCode(), 334);
    EXPECT_NE(dynamic_cast<const Shape*>(shape), nullptr);
    EXPECT_EQ(shape->GetAttributeByCode(334, 18), "a");
    EXPECT_EQ(shape->GetAttributeByCode(335, 7), "b");
    EXPECT_EQ(shape->GetAttributeByCode(334, 7), "");
    EXPECT_NE(dynamic_cast<Shape*>(xmlAdopt(shape->CloneNode(true)).get()), nullptr);
    EXPECT_EQ(Tree<std::u16string>("<rect/>").root->nameCode(), 0);

    ClearXmlRegistries();
    EXPECT_EQ(Tree<std::string>("<rect/>").root->nameCode(), 0);
}
