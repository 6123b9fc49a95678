// The classes xmlCharacterData, xmlText, xmlComment and xmlCDATASection. Positions in texts are UTF-16 units.
#include "engine/classes/xml/xml_classes.h"
#include "engine/classes/xml/xml_node_object.h"
#include "xml/dom/xml_character_data.h"

namespace {

template <auto function>
constexpr auto Calls = CallXml<xmlNode, function>;

constexpr XmlProperty<xmlNode> properties[] = {
    {XmlText("data", 90), Calls<&xmlNode::GetNodeValue>,
     [](xmlNode& node, const std::string& data) { node.SetNodeValue(data); }},
    {ReadOnly("length", 89, OzrDataType::Integer), Calls<&xmlCharacterData::GetLength>},
};

constexpr XmlMethod<xmlNode> methods[] = {
    {Reads("substringData", 69, "String", 2, "offset, count"), Calls<&xmlCharacterData::SubstringData>},
    {Changes("appendData", 70, "void", 1, "text"),
     Calls<[](xmlCharacterData& node, const std::string& text) { node.AppendData(text); }>},
    {Changes("insertData", 71, "void", 2, "offset, text"), Calls<&xmlCharacterData::InsertData>},
    {Changes("deleteData", 72, "void", 2, "offset, count"), Calls<&xmlCharacterData::DeleteData>},
    {Changes("replaceData", 73, "void", 3, "offset, count, text"), Calls<&xmlCharacterData::ReplaceData>},
};

constexpr XmlMethod<xmlNode> textMethods[] = {
    {Changes("splitText", 87, "xmlText", 1, "offset"),
     Calls<[](xmlText& node, int offset) { return xmlAdopt(node.SplitText(offset)); }>},
};

constexpr XmlMembers<xmlNode> dataMembers(properties, methods, &xmlNodeMembers);
constexpr XmlMembers<xmlNode> textMembers({}, textMethods, &dataMembers);
constexpr auto propertyRows = RowsOf(properties);
constexpr auto methodRows = RowsOf(methods);
constexpr auto textMethodRows = RowsOf(textMethods);

using OzrxmlCommentObject = OzrxmlNodeOf<dataMembers>;
using OzrxmlTextObject = OzrxmlNodeOf<textMembers>;

} // namespace

const OzrClassEntry xmlCharacterDataClass{
    .name = "xmlCharacterData",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "xmlNode",
    .properties = propertyRows,
    .methods = methodRows,
    .inheritsProperties = true,
};

const OzrClassEntry xmlTextClass{
    .name = "xmlText",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "xmlCharacterData",
    .factory = MakeObject<OzrxmlTextObject>,
    .methods = textMethodRows,
    .inheritsProperties = true,
};

const OzrClassEntry xmlCommentClass{
    .name = "xmlComment",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "xmlCharacterData",
    .factory = MakeObject<OzrxmlCommentObject>,
    .inheritsProperties = true,
};

const OzrClassEntry xmlCDATASectionClass{
    .name = "xmlCDATASection",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "xmlText",
    .factory = MakeObject<OzrxmlTextObject>,
    .inheritsProperties = true,
};
