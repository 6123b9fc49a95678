// The rows of the packages "XML" and "XPath".
#pragma once

#include "engine/core/classes/class_rows.h"

inline constexpr OzrClassEntry::Flags xmlFlags{.attachable = true};

extern const OzrClassEntry xmlDOMExceptionClass;
extern const OzrClassEntry xmlDOMImplementationClass;
extern const OzrClassEntry xmlNodeListClass;
extern const OzrClassEntry xmlNamedNodeMapClass;
extern const OzrClassEntry xmlNodeClass;
extern const OzrClassEntry xmlDocumentFragmentClass;
extern const OzrClassEntry xmlDocumentClass;
extern const OzrClassEntry xmlAttrClass;
extern const OzrClassEntry xmlElementClass;
extern const OzrClassEntry xmlCharacterDataClass;
extern const OzrClassEntry xmlTextClass;
extern const OzrClassEntry xmlCommentClass;
extern const OzrClassEntry xmlCDATASectionClass;
extern const OzrClassEntry xmlDocumentTypeClass;
extern const OzrClassEntry xmlProcessingInstructionClass;

extern const OzrClassEntry xpathEvaluatorClass;
extern const OzrClassEntry xpathExpressionClass;
extern const OzrClassEntry xpathNSResolverClass;
extern const OzrClassEntry xpathResultClass;
extern const OzrClassEntry xpathExceptionClass;
