#include "engine/classes/xml/xml_members.h"

#include "engine/classes/xml/xml_node_list_object.h"
#include "engine/classes/xml/xml_node_object.h"
#include "engine/core/object/ozr_object_manager.h"

bool XmlArguments::Take(std::string& text) {
    OzrData& argument = arguments_[next_++];
    if (!context_.ToString(argument)) return false;
    text = argument.Text();
    return true;
}

bool XmlArguments::Take(int& number) {
    OzrData& argument = arguments_[next_++];
    if (!context_.ToInteger(argument)) return false;
    number = argument.Integer();
    return true;
}

bool XmlArguments::Take(OzrData& value) {
    value = arguments_[next_++];
    return context_.ResolveReference(value);
}

bool XmlArguments::Take(OzrxmlNode*& node) {
    OzrData& argument = arguments_[next_++];
    if (!context_.ResolveReference(argument)) return false;
    node = &GetXmlNodeArgument(argument);
    return true;
}

void StoreXml(IOzrContext&, OzrData& result, const std::optional<std::string>& value) {
    if (value)
        result.SetString(*value);
    else
        result.SetNull();
}

void StoreXml(IOzrContext&, OzrData& result, OzrObject* value) {
    if (value)
        result.SetReference(value);
    else
        result.SetNull();
}

void StoreXml(IOzrContext& context, OzrData& result, xmlNode* node) {
    if (node)
        result.SetReference(WrapXmlNode(context, *node).get());
    else
        result.SetNull();
}

void StoreXml(IOzrContext& context, OzrData& result, xmlNodeList nodes) {
    static const NameKey className("xmlNodeList");
    const auto list = NodeRef<OzrObject>::Adopt(context.Objects().CreateObjectByClassName(className, {}));
    if (!list) throw XmlError{XmlError::NotAnObject, className.text};
    static_cast<OzrxmlNodeListObject&>(*list).nodes = std::move(nodes);
    result.SetReference(list.get());
}
