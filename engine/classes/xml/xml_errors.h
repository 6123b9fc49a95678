// What goes wrong with documents, as errors that scripts can catch.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "xml/dom/xml_dom_exception.h"

// An error of the message set "XML". Members throw it, and what the XML library throws passes through them.
struct XmlError {
    enum : int {
        NotParsed = 1,
        NoReader,
        NoReadLine,
        NoWriter,
        NoWriteString,
        NoClassForNode,
        NotAnObject, // also: no object could be made
        NotANode,
        HasDocument = 12,
        NoText,
        EmptyDocumentType,
        NotADocumentType,
        NothingToImport,
        IsEmpty,
        UnknownEncoding,
        WrongArgumentClass = 20,
    };

    int code;
    MessageArgument first = "", second = "";
};

// For catch blocks: makes what was thrown the pending error, when it is of these kinds, and gives false.
bool RaiseXmlError(IOzrContext& context);

void RaiseXmlDomException(OzrObject& exception, const xmlDOMException& error);
