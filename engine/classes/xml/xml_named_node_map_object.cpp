#include "engine/classes/xml/xml_named_node_map_object.h"

#include "engine/classes/arrays/ozr_iterator_object.h"
#include "engine/classes/xml/xml_classes.h"
#include "engine/classes/xml/xml_node_object.h"
#include "engine/core/object/ozr_object_manager.h"

namespace {

template <auto function>
constexpr auto Calls = CallXml<xmlNamedNodeMap, function>;

xmlRef<xmlNode> SetNamedItem(xmlNamedNodeMap& map, OzrxmlNode* item) {
    return xmlAdopt(map.SetNamedItem(item->Node()));
}

xmlRef<xmlNode> SetNamedItemNS(xmlNamedNodeMap& map, OzrxmlNode* item) {
    return xmlAdopt(map.SetNamedItemNS(item->Node()));
}

xmlRef<xmlNode> RemoveNamedItem(xmlNamedNodeMap& map, const std::string& name) {
    return xmlAdopt(map.RemoveNamedItem(name));
}

xmlRef<xmlNode> RemoveNamedItemNS(xmlNamedNodeMap& map, const std::string& uri,
                                  const std::string& localName) {
    return xmlAdopt(map.RemoveNamedItemNS(uri, localName));
}

xmlNode* NextNode(xmlNamedNodeMap& map) {
    xmlNode* next = map.Item(map.cursor);
    if (next) map.cursor++;
    return next;
}

constexpr XmlProperty<xmlNamedNodeMap> properties[] = {
    {ReadOnly("length", 89, OzrDataType::Integer), Calls<&xmlNamedNodeMap::GetLength>},
};

constexpr XmlMethod<xmlNamedNodeMap> methods[] = {
    {Reads("getNamedItem", 63, "xmlNode", 1, "name"), Calls<&xmlNamedNodeMap::GetNamedItem>},
    {Changes("setNamedItem", 64, "xmlNode", 1, "node"), Calls<SetNamedItem>},
    {Changes("removeNamedItem", 65, "xmlNode", 1, "name"), Calls<RemoveNamedItem>},
    {Reads("item", 60, "xmlNode", 1, "index"), Calls<&xmlNamedNodeMap::Item>},
    {Reads("getNamedItemNS", 66, "xmlNode", 2, "namespaceURI, localName"),
     Calls<&xmlNamedNodeMap::GetNamedItemNS>},
    {Changes("setNamedItemNS", 67, "xmlNode", 1, "node"), Calls<SetNamedItemNS>},
    {Changes("removeNamedItemNS", 68, "xmlNode", 2, "namespaceURI, localName"), Calls<RemoveNamedItemNS>},
    {Acts("nextNode", 61, "xmlNode"), Calls<NextNode>},
    {Acts("reset", 62, "void"), Calls<[](xmlNamedNodeMap& map) { map.cursor = 0; }>},
};

constexpr XmlMembers<xmlNamedNodeMap> members(properties, methods);
constexpr auto propertyRows = RowsOf(properties);
constexpr auto methodRows = RowsOf(methods);

} // namespace

const XmlMembers<xmlNamedNodeMap>& OzrxmlNamedNodeMapObject::Members() const {
    return members;
}

NodeRef<OzrObject> OzrxmlNamedNodeMapObject::Make(xmlNode& owner, IOzrContext* context) {
    static const NameKey className("xmlNamedNodeMap");
    auto made = NodeRef<OzrObject>::Adopt(context->Objects().CreateObjectByClassName(className, {}));
    if (!made) throw XmlError{XmlError::NotAnObject, className.text};
    static_cast<OzrxmlNamedNodeMapObject&>(*made).owner_ = xmlRef<xmlNode>(&owner);
    return made;
}

bool OzrxmlNamedNodeMapObject::GetItem(IOzrContext&, const OzrOperatorEntry&, OzrObject& map,
                                       const OzrData& name, OzrData& result) {
    OzrData text = name;
    return map.CallMethod(methods[0].row.id, {&text, 1}, result);
}

OzrObject* OzrxmlNamedNodeMapObject::CreateIterator() {
    OzrObject* iterator = Context().Objects().CreateObjectByClassName("_iterator", {});
    if (!iterator) return nullptr;
    std::vector<OzrData>& names = static_cast<OzrIteratorObject&>(*iterator).UseValueList();
    if (const xmlNamedNodeMap* map = GetTarget())
        for (const xmlNode* each : *map) names.push_back(OzrData::OfText(each->NodeName()));
    return iterator;
}

const OzrClassEntry xmlNamedNodeMapClass{
    .name = "xmlNamedNodeMap",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "Object",
    .factory = MakeObject<OzrxmlNamedNodeMapObject>,
    .properties = propertyRows,
    .methods = methodRows,
};
