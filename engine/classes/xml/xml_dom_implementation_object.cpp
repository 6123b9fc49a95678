#include "engine/classes/xml/xml_dom_implementation_object.h"

#include "engine/classes/system/ozr_exception_object.h"
#include "engine/classes/xml/xml_classes.h"
#include "engine/classes/xml/xml_node_object.h"
#include "engine/classes/xml/xml_text_io.h"
#include "engine/text/escapes.h"
#include "xml/dom/xml_dom_implementation.h"

namespace {

template <auto function>
constexpr auto Calls = CallXml<xmlDOMImplementation, function>;

void RefuseDocumentType(xmlDOMImplementation&) {
    throw xmlDOMException(xmlDOMException::NOT_SUPPORTED_ERR);
}

// A type must be one, and takes no further part.
void CheckDocumentType(const OzrxmlNode& object) {
    if (!object.Node()) throw XmlError{XmlError::EmptyDocumentType};
    if (object.Node()->nodeType() != xmlNode::DOCUMENT_TYPE_NODE) throw XmlError{XmlError::NotADocumentType};
}

xmlRef<xmlDocument> CreateDocument(xmlDOMImplementation& maker, const std::optional<std::string>& uri,
                                   const std::string& name, const std::optional<OzrxmlNode*>& type,
                                   IOzrContext* context) {
    if (type) CheckDocumentType(**type);
    auto document = xmlAdopt(maker.CreateDocument(uri.value_or(""), name));
    document->documentURI = context->CurrentPosition().url;
    return document;
}

xmlRef<xmlDocument> Parse(xmlDOMImplementation&, const std::string& text, IOzrContext* context) {
    return ParseScriptXml(*context, text);
}

bool Load(xmlDOMImplementation&, XmlCall& call) {
    XmlArguments arguments(call);
    OzrData source;
    int atOnce = 0;
    if (!arguments.Take(source)) return false;
    if (call.arguments.size() > 1 && !arguments.Take(atOnce)) return false;
    const auto document = LoadXml(source, atOnce != 0);
    if (document) StoreXml(call.context, call.result, document);
    return static_cast<bool>(document);
}

constexpr XmlMethod<xmlDOMImplementation> methods[] = {
    {Reads("hasFeature", 31, "boolean", 2, "feature, version"), Calls<&xmlDOMImplementation::HasFeature>},
    {Reads("createDocumentType", 32, "xmlDocumentType", 3, "qualifiedName, publicId, systemId"),
     Calls<RefuseDocumentType>},
    {Reads("createDocument", 33, "xmlDocument", 3, "namespaceURI, qualifiedName, doctype"),
     Calls<CreateDocument>},
    {Acts("parse", 34, "xmlDocument", 1, "text"), Calls<Parse>},
    {Acts("load", 35, "xmlDocument", {1, 2}, "source, atOnce"), Load},
    {Reads("decodeXML", 91, "String", 1, "text"),
     Calls<[](xmlDOMImplementation&, const std::string& text) { return XmlUnescapeText(text); }>},
    {Reads("encodeXML", 90, "String", 1, "text"),
     Calls<[](xmlDOMImplementation&, const std::string& text) { return XmlEscapeText(text); }>},
};

constexpr OzrPropertyEntry propertyRows[] = {{.name = "value", .id = PropertyId::Value}};
constexpr auto methodRows = RowsOf(methods);
constexpr XmlMembers<xmlDOMImplementation> members({}, methods);

constexpr OzrConstantEntry errorCodes[] = {
    {.name = "INDEX_SIZE_ERR", .integer = 1},
    {.name = "DOMSTRING_SIZE_ERR", .integer = 2},
    {.name = "HIERARCHY_REQUEST_ERR", .integer = 3},
    {.name = "WRONG_DOCUMENT_ERR", .integer = 4},
    {.name = "INVALID_CHARACTER_ERR", .integer = 5},
    {.name = "NO_DATA_ALLOWED_ERR", .integer = 6},
    {.name = "NO_MODIFICATION_ERR", .integer = 7},
    {.name = "NOT_FOUND_ERR", .integer = 8},
    {.name = "NOT_SUPPORTED_ERR", .integer = 9},
    {.name = "INUSE_ATTRIBUTE_ERR", .integer = 10},
    {.name = "INVALID_STATE_ERR", .integer = 11},
    {.name = "SYNTAX_ERR", .integer = 12},
    {.name = "INVALID_MODIFICATION_ERR", .integer = 13},
    {.name = "NAMESPACE_ERR", .integer = 14},
    {.name = "INVALID_ACCESS_ERR", .integer = 15},
};

} // namespace

const XmlMembers<xmlDOMImplementation>& OzrxmlDOMImplementationObject::Members() const {
    return members;
}

xmlDOMImplementation* OzrxmlDOMImplementationObject::GetTarget() {
    return &xmlDOMImplementation::Instance();
}

const OzrClassEntry xmlDOMImplementationClass{
    .name = "xmlDOMImplementation",
    .valueType = OzrDataType::Integer,
    .flags = xmlFlags,
    .baseClass = "Object",
    .factory = MakeObject<OzrxmlDOMImplementationObject>,
    .properties = propertyRows,
    .methods = methodRows,
};

const OzrClassEntry xmlDOMExceptionClass{
    .name = "xmlDOMException",
    .valueType = OzrDataType::String,
    .flags = xmlFlags,
    .baseClass = "Exception",
    .factory = CreateExceptionObject,
    .constants = errorCodes,
    .inheritsProperties = true,
};
