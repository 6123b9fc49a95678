#include "engine/classes/documents/json_package.h"

#include "engine/classes/documents/ozrjson_document.h"

namespace {

constexpr const char* tag = "<json>";

constexpr const OzrClassEntry* classes[] = {&jsonDocumentClass};

constexpr OzrLiteralTypeEntry literalTypes[] = {{.tag = tag,
                                                 .className = "JSONDocument",
                                                 .opening = "<<-",
                                                 .closing = "->>",
                                                 .builder = OzrjsonDocument::BuildLiteral}};

constexpr OzrOperatorEntry operators[] = {{.opcode = OperatorCode::Stream,
                                           .className = "JSONDocument",
                                           .operand = tag,
                                           .function = OzrjsonDocument::TakeLiteral}};

} // namespace

const OzrPackageEntry jsonPackage{
    .name = "json",
    .kindWord = 0x105,
    .code = 0x5003,
    .messageName = "json",
    .messageFile = "json_msg.xml",
    .classes = classes,
    .literalTypes = literalTypes,
    .operators = operators,
};
