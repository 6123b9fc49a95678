// The class xmlElement.
#include "engine/classes/xml/xml_classes.h"
#include "engine/classes/xml/xml_node_object.h"
#include "xml/dom/xml_element.h"

namespace {

template <auto function>
constexpr auto Calls = CallXml<xmlNode, function>;

// The library only looks at attributes; anything else has no place among them.
xmlAttr* AsAttribute(const OzrxmlNode& object) {
    xmlNode* node = object.Node();
    if (node && node->nodeType() != xmlNode::ATTRIBUTE_NODE)
        throw xmlDOMException(xmlDOMException::HIERARCHY_REQUEST_ERR);
    return static_cast<xmlAttr*>(node);
}

xmlRef<xmlAttr> SetAttributeNode(xmlElement& element, OzrxmlNode* attribute) {
    return xmlAdopt(element.SetAttributeNode(AsAttribute(*attribute)));
}

xmlRef<xmlAttr> SetAttributeNodeNS(xmlElement& element, OzrxmlNode* attribute) {
    return xmlAdopt(element.SetAttributeNodeNS(AsAttribute(*attribute)));
}

OzrObject* RemoveAttributeNode(xmlElement& element, OzrxmlNode* attribute) {
    xmlAdopt(element.RemoveAttributeNode(AsAttribute(*attribute)));
    return attribute;
}

void SetAttributeNS(xmlElement& element, const std::optional<std::string>& uri, const std::string& name,
                    const std::string& value) {
    element.SetAttributeNS(uri.value_or(""), name, value);
}

// The script object of the removed attribute then stands for nothing.
void RemoveAttributeNS(xmlElement& element, const std::string& uri, const std::string& localName) {
    const xmlRef<xmlAttr> attribute(element.GetAttributeNodeNS(uri, localName));
    if (!attribute) return;
    element.RemoveAttributeNS(uri, localName);
    if (attribute->scriptObject) static_cast<OzrxmlNode*>(attribute->scriptObject)->AttachNode(nullptr);
}

constexpr XmlProperty<xmlNode> properties[] = {
    {ReadOnly("tagName", 93, OzrDataType::String), Calls<&xmlElement::GetTagName>},
};

constexpr XmlMethod<xmlNode> methods[] = {
    {Reads("getAttribute", 74, "String", 1, "name"), Calls<&xmlElement::GetAttribute>},
    {Changes("setAttribute", 75, "void", 2, "name, value"), Calls<&xmlElement::SetAttribute>},
    {Changes("removeAttribute", 76, "void", 1, "name"), Calls<&xmlElement::RemoveAttribute>},
    {Reads("getAttributeNode", 77, "xmlAttr", 1, "name"), Calls<&xmlElement::GetAttributeNode>},
    {Changes("setAttributeNode", 78, "xmlAttr", 1, "attribute"), Calls<SetAttributeNode>},
    {Changes("removeAttributeNode", 79, "xmlAttr", 1, "attribute"), Calls<RemoveAttributeNode>},
    {Reads("getElementsByTagName", 54, "xmlNodeList", 1, "name"), Calls<&xmlElement::GetElementsByTagName>},
    {Reads("getAttributeNS", 80, "String", 2, "namespaceURI, localName"), Calls<&xmlElement::GetAttributeNS>},
    {Changes("setAttributeNS", 81, "void", 3, "namespaceURI, qualifiedName, value"), Calls<SetAttributeNS>},
    {Changes("removeAttributeNS", 82, "void", 2, "namespaceURI, localName"), Calls<RemoveAttributeNS>},
    {Reads("getAttributeNodeNS", 83, "xmlAttr", 2, "namespaceURI, localName"),
     Calls<&xmlElement::GetAttributeNodeNS>},
    {Changes("setAttributeNodeNS", 84, "xmlAttr", 1, "attribute"), Calls<SetAttributeNodeNS>},
    {Reads("getElementsByTagNameNS", 58, "xmlNodeList", 2, "namespaceURI, localName"),
     Calls<&xmlElement::GetElementsByTagNameNS>},
    {Acts("hasAttribute", 85, "boolean", 1, "name"), Calls<&xmlElement::HasAttribute>},
    {Acts("hasAttributeNS", 86, "boolean", 2, "namespaceURI, localName"), Calls<&xmlElement::HasAttributeNS>},
};

constexpr XmlMembers<xmlNode> members(properties, methods, &xmlNodeMembers);
constexpr auto propertyRows = RowsOf(properties);
constexpr auto methodRows = RowsOf(methods);

using OzrxmlElementObject = OzrxmlNodeOf<members>;

} // namespace

const OzrClassEntry xmlElementClass{
    .name = "xmlElement",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "xmlNode",
    .factory = MakeObject<OzrxmlElementObject>,
    .properties = propertyRows,
    .methods = methodRows,
    .inheritsProperties = true,
};
