// The classes xmlAttr, xmlProcessingInstruction and xmlDocumentType.
#include "engine/classes/xml/xml_classes.h"
#include "engine/classes/xml/xml_node_object.h"
#include "xml/dom/xml_character_data.h"
#include "xml/dom/xml_element.h"

namespace {

template <auto function>
constexpr auto Calls = CallXml<xmlNode, function>;

constexpr XmlProperty<xmlNode> attributeProperties[] = {
    {ReadOnly("specified", 91, OzrDataType::Integer),
     Calls<[](xmlAttr& attribute) { return attribute.specified; }>},
    {XmlText("value", 100), Calls<&xmlAttr::GetValue>,
     [](xmlNode& node, const std::string& value) { static_cast<xmlAttr&>(node).SetValue(value); }},
    {XmlLink("ownerElement", 92), Calls<&xmlAttr::ownerElement>},
};

constexpr XmlProperty<xmlNode> instructionProperties[] = {
    {ReadOnly("target", 101, OzrDataType::String), Calls<&xmlProcessingInstruction::GetTarget>},
    {XmlText("data", 90), Calls<&xmlProcessingInstruction::GetData>,
     [](xmlNode& node, const std::string& data) { node.SetNodeValue(data); }, XmlWriting::WithoutTarget},
};

// Documents are read without their types, so there is nothing to tell.
std::string Refuse(xmlNode&) {
    throw xmlDOMException(xmlDOMException::NOT_SUPPORTED_ERR);
}

constexpr XmlProperty<xmlNode> typeProperties[] = {
    {XmlLink("entities", 94), Calls<Refuse>},
    {XmlLink("notations", 95), Calls<Refuse>},
    {ReadOnly("publicId", 96, OzrDataType::String), Calls<Refuse>},
    {ReadOnly("systemId", 97, OzrDataType::String), Calls<Refuse>},
    {ReadOnly("internalSubset", 98, OzrDataType::String), Calls<Refuse>},
};

constexpr XmlMembers<xmlNode> attributeMembers(attributeProperties, {}, &xmlNodeMembers);
constexpr XmlMembers<xmlNode> instructionMembers(instructionProperties, {}, &xmlNodeMembers);
constexpr XmlMembers<xmlNode> typeMembers(typeProperties, {}, &xmlNodeMembers);
constexpr auto attributeRows = RowsOf(attributeProperties);
constexpr auto instructionRows = RowsOf(instructionProperties);
constexpr auto typeRows = RowsOf(typeProperties);

using OzrxmlAttrObject = OzrxmlNodeOf<attributeMembers>;
using OzrxmlProcessingInstructionObject = OzrxmlNodeOf<instructionMembers>;

class OzrxmlDocumentTypeObject : public OzrxmlNodeOf<typeMembers> {
public:
    using OzrxmlNodeOf::OzrxmlNodeOf;
    OzrNode* Clone() const override { return new OzrxmlDocumentTypeObject(*this); }

protected:
    void CheckEmptyRead(int property) const override {
        for (const OzrPropertyEntry& each : typeRows)
            if (each.id == property) throw xmlDOMException(xmlDOMException::NOT_SUPPORTED_ERR);
    }
};

} // namespace

const OzrClassEntry xmlAttrClass{
    .name = "xmlAttr",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "xmlNode",
    .factory = MakeObject<OzrxmlAttrObject>,
    .properties = attributeRows,
    .inheritsProperties = true,
};

const OzrClassEntry xmlProcessingInstructionClass{
    .name = "xmlProcessingInstruction",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "xmlNode",
    .factory = MakeObject<OzrxmlProcessingInstructionObject>,
    .properties = instructionRows,
    .inheritsProperties = true,
};

const OzrClassEntry xmlDocumentTypeClass{
    .name = "xmlDocumentType",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "xmlNode",
    .factory = MakeObject<OzrxmlDocumentTypeObject>,
    .properties = typeRows,
    .inheritsProperties = true,
};
