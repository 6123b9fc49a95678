// The literal block csv { ... }, and what the operator << does with a CSVDocument on its left.
#pragma once

#include "engine/core/classes/class_rows.h"

OzrObject* BuildCsvLiteral(IOzrContext& context, const OzrLiteralTypeEntry& type, const OzrData& literal);

// All empty the document first, and give false when it cannot take what stands on the right.
bool CopyCsvDocument(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& document,
                     const OzrData& right, OzrData& result);
bool CsvFromArray(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& document,
                  const OzrData& right, OzrData& result);
bool CsvFromLiteral(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& document,
                    const OzrData& right, OzrData& result);
// From an object of a plug-in that reads tables row by row.
bool CsvFromMatrixReader(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& document,
                         const OzrData& right, OzrData& result);
