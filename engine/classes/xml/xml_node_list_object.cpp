#include "engine/classes/xml/xml_node_list_object.h"

#include "engine/classes/arrays/ozr_iterator_object.h"
#include "engine/classes/xml/xml_classes.h"
#include "engine/core/object/ozr_object_manager.h"

namespace {

template <auto function>
constexpr auto Calls = CallXml<OzrxmlNodeListObject, function>;

xmlNode* Item(OzrxmlNodeListObject& list, int index) {
    return list.nodes.Item(index);
}

xmlNode* NextNode(OzrxmlNodeListObject& list) {
    return list.cursor < list.nodes.GetLength() ? list.nodes.Item(list.cursor++) : nullptr;
}

constexpr XmlProperty<OzrxmlNodeListObject> properties[] = {
    {ReadOnly("length", 89, OzrDataType::Integer),
     Calls<[](OzrxmlNodeListObject& list) { return list.nodes.GetLength(); }>},
};

constexpr XmlMethod<OzrxmlNodeListObject> methods[] = {
    {Reads("item", 60, "xmlNode", 1, "index"), Calls<Item>},
    {Acts("nextNode", 61, "xmlNode"), Calls<NextNode>},
    {Acts("reset", 62, "void"), Calls<[](OzrxmlNodeListObject& list) { list.cursor = 0; }>},
};

constexpr XmlMembers<OzrxmlNodeListObject> members(properties, methods);
constexpr auto propertyRows = RowsOf(properties);
constexpr auto methodRows = RowsOf(methods);

} // namespace

const XmlMembers<OzrxmlNodeListObject>& OzrxmlNodeListObject::Members() const {
    return members;
}

bool OzrxmlNodeListObject::GetItem(IOzrContext&, const OzrOperatorEntry&, OzrObject& list,
                                   const OzrData& index, OzrData& result) {
    OzrData number = index;
    return list.CallMethod(methods[0].row.id, {&number, 1}, result);
}

OzrObject* OzrxmlNodeListObject::CreateIterator() {
    OzrObject* iterator = Context().Objects().CreateObjectByClassName("_iterator", {});
    if (iterator) static_cast<OzrIteratorObject*>(iterator)->SetIndexRange(0, nodes.GetLength());
    return iterator;
}

const OzrClassEntry xmlNodeListClass{
    .name = "xmlNodeList",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "Object",
    .factory = MakeObject<OzrxmlNodeListObject>,
    .properties = propertyRows,
    .methods = methodRows,
};
