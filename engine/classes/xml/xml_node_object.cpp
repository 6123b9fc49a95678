#include "engine/classes/xml/xml_node_object.h"

#include "engine/classes/xml/xml_classes.h"
#include "engine/classes/xml/xml_named_node_map_object.h"
#include "engine/core/classes/ozr_class_manager.h"
#include "engine/core/object/ozr_object_manager.h"
#include "xml/dom/xml_document.h"

void OzrxmlNode::AttachNode(xmlNode* node) {
    if (node == Node()) return;
    if (node_) node_->scriptObject = nullptr;
    node_ = xmlRef<xmlNode>(node);
    if (node_) node_->scriptObject = this;
}

void OzrxmlNode::OnLastRelease() {
    ReleaseReferences(); // lists of nodes
    AttachNode(nullptr);
}

namespace {

// Kinds without a class of their own are named for the error only.
const NameKey& ClassNameOf(int16_t nodeType) {
    static const NameKey names[] = {
        "Decl Node",       "xmlElement",
        "xmlAttr",         "xmlText",
        "xmlCDATASection", "Entity Reference Node",
        "Entity Node",     "xmlProcessingInstruction",
        "xmlComment",      "xmlDocument",
        "xmlDocumentType", "xmlDocumentFragment",
        "Notation Node",   "xmlXPathNamespace ",
    };
    static const NameKey unknown("(unknown node type)");
    return nodeType >= 0 && static_cast<size_t>(nodeType) < std::size(names) ? names[nodeType] : unknown;
}

} // namespace

NodeRef<OzrxmlNode> WrapXmlNode(IOzrContext& context, xmlNode& node) {
    if (node.scriptObject) return NodeRef<OzrxmlNode>(static_cast<OzrxmlNode*>(node.scriptObject));
    const NameKey& className = ClassNameOf(node.nodeType());
    const OzrClassDescriptor* itsClass = context.Classes().FindClassToMake(className);
    if (!itsClass) throw XmlError{XmlError::NoClassForNode, className.text};
    const bool isNamed = node.nodeType() == xmlNode::ATTRIBUTE_NODE;
    OzrObject* made = context.Objects().CreateObject(*itsClass, isNamed ? node.NodeName() : std::string());
    if (!made) throw XmlError{XmlError::NotAnObject, className.text};
    auto object = NodeRef<OzrxmlNode>::Adopt(static_cast<OzrxmlNode*>(made));
    object->AttachNode(&node);
    return object;
}

OzrxmlNode& GetXmlNodeArgument(const OzrData& value) {
    static const NameKey nodeClass("xmlNode");
    if (!value.IsReference(ReferenceKind::Object) || !value.Node()) throw XmlError{XmlError::NotAnObject};
    OzrObject& object = *AsObject(value.Node());
    if (!object.IsKindOfClassName(nodeClass)) throw XmlError{XmlError::NotANode, object.Class().Name()};
    return static_cast<OzrxmlNode&>(object);
}

namespace {

template <auto function>
constexpr auto Calls = CallXml<xmlNode, function>;

OzrObject* ResultOf(const xmlNode* moved, OzrxmlNode* object) {
    return moved ? object : nullptr;
}

OzrObject* InsertBefore(xmlNode& node, OzrxmlNode* child, const std::optional<OzrxmlNode*>& before) {
    return ResultOf(node.InsertBefore(child->Node(), before ? (*before)->Node() : nullptr), child);
}

OzrObject* ReplaceChild(xmlNode& node, OzrxmlNode* child, OzrxmlNode* replaced) {
    return ResultOf(node.ReplaceChild(child->Node(), replaced->Node()), replaced);
}

OzrObject* RemoveChild(xmlNode& node, OzrxmlNode* child) {
    return ResultOf(xmlAdopt(node.RemoveChild(child->Node())).get(), child);
}

OzrObject* AppendChild(xmlNode& node, OzrxmlNode* child) {
    return ResultOf(node.AppendChild(child->Node()), child);
}

std::optional<std::string> NoneIfEmpty(std::string text) {
    return text.empty() ? std::nullopt : std::optional(std::move(text));
}

constexpr XmlProperty<xmlNode> properties[] = {
    {ReadOnly("nodeName", 0, OzrDataType::String), Calls<&xmlNode::GetNodeName>},
    {XmlText("nodeValue", 72), Calls<&xmlNode::GetNodeValue>,
     [](xmlNode& node, const std::string& value) { node.SetNodeValue(value); }},
    {ReadOnly("nodeType", 73, OzrDataType::Integer),
     Calls<[](xmlNode& node) { return int{node.nodeType()}; }>},
    {XmlLink("parentNode", 74), Calls<&xmlNode::parentNode>},
    {ReadOnly("childNodes", 75, OzrDataType::Reference), Calls<&xmlNode::GetChildNodes>},
    {XmlLink("firstChild", 76), Calls<&xmlNode::firstChild>},
    {XmlLink("lastChild", 77), Calls<&xmlNode::lastChild>},
    {XmlLink("previousSibling", 78), Calls<&xmlNode::previousSibling>},
    {XmlLink("nextSibling", 79), Calls<&xmlNode::nextSibling>},
    {ReadOnly("attributes", 80, OzrDataType::Reference), Calls<OzrxmlNamedNodeMapObject::Make>},
    {XmlLink("ownerDocument", 81), Calls<[](xmlNode& node) -> xmlNode* { return node.ownerDocument(); }>},
    {ReadOnly("namespaceURI", 82, OzrDataType::String), Calls<&xmlNode::GetNamespaceURI>},
    {XmlText("prefix", 83), Calls<&xmlNode::GetPrefix>,
     [](xmlNode& node, const std::string& prefix) { node.SetPrefix(prefix); }},
    {ReadOnly("localName", 84, OzrDataType::String), Calls<&xmlNode::GetLocalName>},
    {ReadOnly("XML", 85, OzrDataType::String), Calls<[](xmlNode& node) { return node.GetXML(); }>},
    {ReadOnly("text", 99, OzrDataType::String), Calls<&xmlNode::GetText>},
};

constexpr XmlMethod<xmlNode> methods[] = {
    {Changes("insertBefore", 37, "xmlNode", 2, "newChild, refChild"), Calls<InsertBefore>},
    {Changes("replaceChild", 38, "xmlNode", 2, "newChild, oldChild"), Calls<ReplaceChild>},
    {Changes("removeChild", 39, "xmlNode", 1, "oldChild"), Calls<RemoveChild>},
    {Changes("appendChild", 40, "xmlNode", 1, "newChild"), Calls<AppendChild>},
    {Reads("hasChildNodes", 41, "boolean"),
     Calls<[](xmlNode& node) { return node.firstChild() != nullptr; }>},
    {Reads("cloneNode", 42, "xmlNode", 1, "deep"),
     Calls<[](xmlNode& node, int deep) { return xmlAdopt(node.CloneNode(deep != 0)); }>},
    {Changes("normalize", 43, "void"), Calls<[](xmlNode& node) { node.Normalize(); }>},
    {Acts("isSupported", 44, "boolean", 2, "feature, version"), Calls<&xmlNode::IsSupported>},
    {Acts("hasAttributes", 45, "boolean"), Calls<[](xmlNode& node) { return !node.Attributes().empty(); }>},
    {Reads("selectNodes", 88, "xmlNodeList", 1, "path"), Calls<&xmlNode::SelectNodes>},
    {Reads("selectSingleNode", 89, "xmlNode", 1, "path"), Calls<&xmlNode::SelectSingleNode>},
    {Reads("lookupNamespaceURI", 92, "String", 1, "prefix"),
     Calls<[](xmlNode& node, const std::string& prefix) {
         return NoneIfEmpty(node.LookupNamespaceURI(prefix));
     }>},
    {Reads("lookupPrefix", 93, "String", 1, "namespaceURI"),
     Calls<[](xmlNode& node, const std::string& uri) { return NoneIfEmpty(node.LookupPrefix(uri)); }>},
};

constexpr OzrConstantEntry constants[] = {
    {.name = "ELEMENT_NODE", .integer = 1},
    {.name = "ATTRIBUTE_NODE", .integer = 2},
    {.name = "TEXT_NODE", .integer = 3},
    {.name = "CDATA_SECTION_NODE", .integer = 4},
    {.name = "ENTITY_REFERENCE_NODE", .integer = 5},
    {.name = "ENTITY_NODE", .integer = 6},
    {.name = "PROCESSING_INSTRUCTION_NODE", .integer = 7},
    {.name = "COMMENT_NODE", .integer = 8},
    {.name = "DOCUMENT_NODE", .integer = 9},
    {.name = "DOCUMENT_TYPE_NODE", .integer = 10},
    {.name = "DOCUMENT_FRAGMENT_NODE", .integer = 11},
    {.name = "NOTATION_NODE", .integer = 12},
};

constexpr auto propertyRows = RowsOf(properties);
constexpr auto methodRows = RowsOf(methods);

} // namespace

constinit const XmlMembers<xmlNode> xmlNodeMembers(properties, methods);

const XmlMembers<xmlNode>& OzrxmlNode::Members() const {
    return xmlNodeMembers;
}

const OzrClassEntry xmlNodeClass{
    .name = "xmlNode",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "Object",
    .properties = propertyRows,
    .methods = methodRows,
    .constants = constants,
};

const OzrClassEntry xmlDocumentFragmentClass{
    .name = "xmlDocumentFragment",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "xmlNode",
    .factory = MakeObject<OzrxmlNodeOf<xmlNodeMembers>>,
    .inheritsProperties = true,
};
