#include "engine/classes/runtime/ozr_local_db_object.h"

#include "engine/classes/member_rows.h"
#include "engine/core/object/object_class.h"
#include "engine/vm/context/ozr_context.h"

namespace {

constexpr OzrMethodEntry Unsupported(const char* name, int id) {
    return Changes(name, id, "void", {0, anyNumber});
}

constexpr OzrPropertyEntry databaseProperties[] = {
    {.name = "FileName", .id = 1571, .type = OzrDataType::String}};

constexpr OzrMethodEntry databaseMethods[] = {
    Unsupported("Exec", 31),     Unsupported("CreateStatement", 32), Unsupported("IsTableExists", 33),
    Unsupported("Close", 34),    Unsupported("Begin", 35),           Unsupported("Commit", 36),
    Unsupported("Rollback", 37),
};

constexpr OzrConstantEntry databaseConstants[] = {{.name = "OPEN_READ", .integer = 0},
                                                  {.name = "OPEN_READWRITE", .integer = 1}};

constexpr OzrPropertyEntry statementProperties[] = {
    {.name = "Query", .id = 1572, .type = OzrDataType::String}};

constexpr OzrMethodEntry statementMethods[] = {
    Unsupported("Exec", 31),      Unsupported("Bind", 32),       Unsupported("Next", 33),
    Unsupported("GetColumn", 34), Unsupported("GetColumns", 35), Unsupported("GetRow", 36),
    Unsupported("GetRows", 37),
};

} // namespace

bool OzrLocalDBObject::Initialize(std::span<OzrData> arguments) {
    constexpr int fileAndModeNeeded = 3;
    if (arguments.size() >= 2) return true;
    Context().Errors().SetError("DB", fileAndModeNeeded);
    return false;
}

const OzrClassEntry localDbClass{.name = "LocalDB",
                                 .baseClass = "Object",
                                 .factory = MakeObject<OzrLocalDBObject>,
                                 .number = 0,
                                 .properties = databaseProperties,
                                 .methods = databaseMethods,
                                 .constants = databaseConstants};

const OzrClassEntry localDbStatementClass{.name = "LocalDBStatement",
                                          .baseClass = "Object",
                                          .factory = CreatePlainObject,
                                          .number = 1,
                                          .properties = statementProperties,
                                          .methods = statementMethods};
