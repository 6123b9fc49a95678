#include "engine/classes/xml/xml_document_object.h"

#include "engine/classes/xml/xml_classes.h"
#include "engine/classes/xml/xml_node_object.h"
#include "engine/classes/xml/xml_text_io.h"
#include "engine/core/object/ozr_object_manager.h"
#include "xml/dom/xml_document.h"

namespace {

template <auto function>
constexpr auto Calls = CallXml<xmlNode, function>;

NodeRef<OzrObject> NewImplementation(xmlNode&, IOzrContext* context) {
    return NodeRef<OzrObject>::Adopt(context->Objects().CreateObjectByClassName("xmlDOMImplementation", {}));
}

xmlRef<xmlNode> ImportNode(xmlDocument& document, const std::optional<OzrxmlNode*>& source, int deep) {
    if (!source || !(*source)->Node()) throw XmlError{XmlError::NothingToImport};
    return xmlAdopt(document.ImportNode((*source)->Node(), deep != 0));
}

void RefuseEntityReference(xmlDocument&) {
    throw xmlDOMException(xmlDOMException::NOT_SUPPORTED_ERR);
}

bool Save(xmlNode& node, XmlCall& call) {
    const xmlRef<xmlNode> held(&node); // the target may be a script's own
    XmlArguments arguments(call);
    OzrData target;
    std::optional<std::string> encoding;
    if (!arguments.Take(target)) return false;
    if (call.arguments.size() > 1 && !arguments.Take(encoding.emplace())) return false;
    return SaveXml(static_cast<xmlDocument&>(node), target, encoding);
}

constexpr XmlProperty<xmlNode> properties[] = {
    {XmlLink("doctype", 86), Calls<[](xmlNode&) -> xmlNode* { return nullptr; }>},
    {XmlLink("implementation", 87), Calls<NewImplementation>},
    {XmlLink("documentElement", 88), Calls<&xmlDocument::GetDocumentElement>},
    {XmlText("documentURI", 102), Calls<&xmlNode::GetDocumentUrl>,
     [](xmlNode& node, const std::string& url) { node.ownerDocument()->documentURI = url; },
     XmlWriting::Quiet},
    {XmlText("indexAttributeName", 103),
     Calls<[](xmlDocument& document) { return document.indexAttributeName; }>,
     [](xmlNode& node, const std::string& name) { node.ownerDocument()->indexAttributeName = name; },
     XmlWriting::Quiet},
};

template <auto make>
constexpr auto Creates = // the library hands the new node over
    Calls<[](xmlDocument& document, const std::string& text) { return xmlAdopt((document.*make)(text)); }>;
template <auto make>
constexpr auto CreatesFromTwo =
    Calls<[](xmlDocument& document, const std::string& first, const std::string& second) {
        return xmlAdopt((document.*make)(first, second));
    }>;
template <auto make>
constexpr auto CreatesOrEmpty = Calls<[](xmlDocument& document, const std::optional<std::string>& text) {
    return xmlAdopt((document.*make)(text.value_or("")));
}>;

constexpr XmlMethod<xmlNode> methods[] = {
    {Reads("createElement", 46, "xmlElement", 1, "tagName"), Creates<&xmlDocument::CreateElement>},
    {Reads("createDocumentFragment", 47, "xmlDocumentFragment"),
     Calls<[](xmlDocument& document) { return xmlAdopt(document.CreateDocumentFragment()); }>},
    {Reads("createTextNode", 48, "xmlText", 1, "data"), Creates<&xmlDocument::CreateTextNode>},
    {Reads("createComment", 49, "xmlComment", 1, "data"), CreatesOrEmpty<&xmlDocument::CreateComment>},
    {Reads("createCDATASection", 50, "xmlCDATASection", 1, "data"),
     CreatesOrEmpty<&xmlDocument::CreateCDATASection>},
    {Reads("createProcessingInstruction", 51, "xmlProcessingInstruction", 2, "target, data"),
     CreatesFromTwo<&xmlDocument::CreateProcessingInstruction>},
    {Reads("createAttribute", 52, "xmlAttr", 1, "name"), Creates<&xmlDocument::CreateAttribute>},
    {Reads("createEntityReference", 53, "xmlEntityReference", 1, "name"), Calls<RefuseEntityReference>},
    {Reads("getElementsByTagName", 54, "xmlNodeList", 1, "name"), Calls<&xmlDocument::GetElementsByTagName>},
    {Acts("importNode", 55, "xmlNode", 2, "node, deep"), Calls<ImportNode>},
    {Reads("createElementNS", 56, "xmlElement", 2, "namespaceURI, qualifiedName"),
     CreatesFromTwo<&xmlDocument::CreateElementNS>},
    {Reads("createAttributeNS", 57, "xmlAttr", 2, "namespaceURI, qualifiedName"),
     CreatesFromTwo<&xmlDocument::CreateAttributeNS>},
    {Reads("getElementsByTagNameNS", 58, "xmlNodeList", 2, "namespaceURI, localName"),
     Calls<&xmlDocument::GetElementsByTagNameNS>},
    {Reads("getElementById", 59, "xmlElement", 1, "id"), Calls<&xmlDocument::GetElementById>},
    {Acts("save", 36, "void", {1, 2}, "target, encoding"), Save},
};

constexpr XmlMembers<xmlNode> members(properties, methods, &xmlNodeMembers);
constexpr auto propertyRows = RowsOf(properties);
constexpr auto methodRows = RowsOf(methods);

// Behind the type's name and its parameters, which mean nothing here.
std::string TextOfLiteral(const OzrData& literal) {
    size_t offset = 0;
    literal.ReadValueAt(offset);
    for (int i = literal.ReadValueAt(offset).ToInteger(); i > 0; i--) literal.ReadValueAt(offset);
    return std::string(literal.ReadValueAt(offset).Text());
}

// A document of its own, with the address of the first.
xmlRef<xmlDocument> CopyOf(OzrObject& source) {
    const xmlNode* document = static_cast<OzrxmlNode&>(source).Node();
    if (!document) throw XmlError{XmlError::IsEmpty};
    auto copy = ParseXmlText(document->GetXML());
    copy->documentURI = document->GetDocumentUrl();
    return copy;
}

} // namespace

// From a text, whose document takes the place of an earlier one.
bool OzrxmlDocumentObject::Initialize(std::span<OzrData> arguments) {
    if (arguments.empty()) return true;
    if (!Context().ToString(arguments[0])) return false;
    return Attach([&] { return ParseScriptText(arguments[0].Text()); });
}

bool OzrxmlDocumentObject::Fill(const Maker& make) {
    return Attach([&] {
        if (Node()) throw XmlError{XmlError::HasDocument};
        return make();
    });
}

bool OzrxmlDocumentObject::Attach(const Maker& make) {
    try {
        AttachNode(make().get());
        return true;
    } catch (...) {
        return RaiseXmlError(Context());
    }
}

const XmlMembers<xmlNode>& OzrxmlDocumentObject::Members() const {
    return members;
}

void OzrxmlDocumentObject::CheckEmptyRead(int) const {
    throw XmlError{XmlError::IsEmpty};
}

OzrObject* BuildXmlDocumentLiteral(IOzrContext& context, const OzrLiteralTypeEntry&, const OzrData& literal) {
    try {
        return WrapXmlNode(context, *ParseXmlLiteral(context, TextOfLiteral(literal))).Detach();
    } catch (...) {
        RaiseXmlError(context);
        return nullptr;
    }
}

bool StoreXmlLiteral(IOzrContext& context, const OzrOperatorEntry&, OzrObject& target, const OzrData& literal,
                     OzrData&) {
    return static_cast<OzrxmlDocumentObject&>(target).Fill(
        [&] { return ParseXmlLiteral(context, TextOfLiteral(literal)); });
}

bool StoreXmlDocument(IOzrContext&, const OzrOperatorEntry&, OzrObject& target, const OzrData& source,
                      OzrData&) {
    return static_cast<OzrxmlDocumentObject&>(target).Fill([&] { return CopyOf(*AsObject(source.Node())); });
}

const OzrClassEntry xmlDocumentClass{
    .name = "xmlDocument",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "xmlNode",
    .factory = MakeObject<OzrxmlDocumentObject>,
    .properties = propertyRows,
    .methods = methodRows,
    .inheritsProperties = true,
};
