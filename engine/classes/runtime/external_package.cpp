#include "engine/classes/runtime/external_package.h"

#include "engine/classes/runtime/ozr_external_object.h"
#include "engine/classes/runtime/ozr_intent_object.h"
#include "engine/classes/runtime/ozr_local_db_object.h"

namespace {

constexpr const OzrClassEntry* externalClasses[] = {&externalObjectClass, &extValClass, &intentClass,
                                                    &externalServiceClass};
constexpr const OzrClassEntry* databaseClasses[] = {&localDbClass, &localDbStatementClass};

} // namespace

const OzrPackageEntry externalPackage{.name = "ExternalObject",
                                      .kindWord = 0x103,
                                      .code = 0x500D,
                                      .messageName = "EXTOBJ",
                                      .messageFile = "extobj_msg.xml",
                                      .classes = externalClasses};

const OzrPackageEntry databasePackage{.name = "DB", .code = 0x5005, .classes = databaseClasses};
