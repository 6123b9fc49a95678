// The class xmlDocument. A script's own object gets its document from a text, once.
#pragma once

#include "engine/core/classes/class_rows.h"

// What xml <<- ... ->> makes, and what document << does with it and with another document.
OzrObject* BuildXmlDocumentLiteral(IOzrContext& context, const OzrLiteralTypeEntry& type,
                                   const OzrData& literal);
bool StoreXmlLiteral(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& target,
                     const OzrData& literal, OzrData& result);
bool StoreXmlDocument(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& target,
                      const OzrData& source, OzrData& result);
