#include "engine/classes/xml/xml_package.h"

#include "engine/classes/xml/xml_classes.h"
#include "engine/classes/xml/xml_document_object.h"
#include "engine/classes/xml/xml_named_node_map_object.h"
#include "engine/classes/xml/xml_node_list_object.h"

namespace {

constexpr const OzrClassEntry* xmlClasses[] = {
    &xmlDOMExceptionClass,
    &xmlDOMImplementationClass,
    &xmlNodeListClass,
    &xmlNamedNodeMapClass,
    &xmlNodeClass,
    &xmlDocumentFragmentClass,
    &xmlDocumentClass,
    &xmlAttrClass,
    &xmlElementClass,
    &xmlCharacterDataClass,
    &xmlTextClass,
    &xmlCommentClass,
    &xmlCDATASectionClass,
    &xmlDocumentTypeClass,
    &xmlProcessingInstructionClass,
};

constexpr OzrLiteralTypeEntry literalTypes[] = {
    {.tag = "<xml>",
     .className = "xmlDocument",
     .opening = "<<-",
     .closing = "->>",
     .builder = BuildXmlDocumentLiteral},
};

constexpr OzrOperatorEntry operators[] = {
    {.opcode = OperatorCode::Index,
     .className = "xmlNodeList",
     .operand = "[]",
     .function = OzrxmlNodeListObject::GetItem},
    {.opcode = OperatorCode::Index,
     .className = "xmlNamedNodeMap",
     .operand = "[]",
     .function = OzrxmlNamedNodeMapObject::GetItem},
    {.opcode = OperatorCode::Stream,
     .className = "xmlDocument",
     .operand = "<xml>",
     .function = StoreXmlLiteral},
    {.opcode = OperatorCode::Stream,
     .className = "xmlDocument",
     .operand = "xmlDocument",
     .function = StoreXmlDocument},
};

constexpr const OzrClassEntry* xpathClasses[] = {
    &xpathEvaluatorClass, &xpathExpressionClass, &xpathNSResolverClass,
    &xpathResultClass,    &xpathExceptionClass,
};

} // namespace

const OzrPackageEntry xmlPackage{
    .name = "XML",
    .code = 0x5004,
    .messageName = "dom",
    .messageFile = "dom_msg.xml",
    .classes = xmlClasses,
    .literalTypes = literalTypes,
    .operators = operators,
};

const OzrPackageEntry xpathPackage{
    .name = "XPath",
    .code = 0x5009,
    .messageName = "xpath",
    .messageFile = "xpath_msg.xml",
    .classes = xpathClasses,
};
