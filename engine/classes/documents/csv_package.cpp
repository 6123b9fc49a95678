#include "engine/classes/documents/csv_package.h"

#include "engine/classes/documents/csv_array_fill.h"
#include "engine/classes/documents/csv_operators.h"
#include "engine/classes/documents/ozrcsv_object.h"

namespace {

constexpr const char* tag = "<csv>";

constexpr const OzrClassEntry* classes[] = {&csvDocumentClass};

constexpr OzrLiteralTypeEntry literalTypes[] = {
    {.tag = tag, .className = "CSVDocument", .opening = "{", .closing = "}", .builder = BuildCsvLiteral}};

constexpr OzrOperatorEntry Appends(const char* left, const char* right, OzrOperatorFunction function) {
    return {.opcode = OperatorCode::Stream, .className = left, .operand = right, .function = function};
}
constexpr OzrOperatorEntry operators[] = {
    Appends("[]", tag, FillArrayFromCsvLiteral),
    Appends("[]", "CSVDocument", FillArrayFromCsvDocument),
    Appends("CSVDocument", "CSVDocument", CopyCsvDocument),
    Appends("CSVDocument", "[]", CsvFromArray),
    Appends("CSVDocument", tag, CsvFromLiteral),
    Appends("CSVDocument", "MatrixReader", CsvFromMatrixReader),
};

} // namespace

const OzrPackageEntry csvPackage{
    .name = "csv",
    .code = 0x5003,
    .messageName = "csv",
    .messageFile = "csv_msg.xml",
    .classes = classes,
    .literalTypes = literalTypes,
    .operators = operators,
};
