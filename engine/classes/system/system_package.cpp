#include "engine/classes/system/system_package.h"

#include "engine/classes/arrays/ozr_array_object.h"
#include "engine/classes/arrays/ozr_byte_array_object.h"
#include "engine/classes/arrays/ozr_iterator_object.h"
#include "engine/classes/functions/global_object.h"
#include "engine/classes/member_rows.h"
#include "engine/classes/strings/ozr_string_object.h"
#include "engine/classes/strings/regex_objects.h"
#include "engine/classes/system/core_classes.h"
#include "engine/classes/system/math_object.h"
#include "engine/classes/system/ozr_date_object.h"
#include "engine/classes/system/ozr_exception_object.h"
#include "engine/classes/system/ozr_number_object.h"
#include "engine/classes/system/ozr_sys_object.h"
#include "engine/core/classes/property_ids.h"
#include "engine/core/object/object_class.h"

namespace {

constexpr const OzrClassEntry* classes[] = {
    &objectClass, &functionClass,     &iteratorClass,     &exceptionClass, &eventClass,
    &mathClass,   &arrayClass,        &netObjectClass,    &byteArrayClass, &stringClass,
    &numberClass, &regexPatternClass, &regexMatcherClass, &fixedClass,     &dateClass,
    &recordClass, &systemObjectClass, &globalObjectClass,
};

constexpr OzrConstantEntry constants[] = {
    {.name = "$TRUE", .integer = 1},        {.name = "$FALSE", .integer = 0},
    {.name = "UserEvent", .integer = 5000}, {.name = "$DESIGNTIME", .integer = 1},
    {.name = "$DEBUGTIME", .integer = 0},   {.name = "$MOBILE", .integer = 1},
    {.name = "$APIVERSION", .integer = 0},
};

constexpr OzrPropertyEntry rootProperties[] = {{.name = "Value", .id = PropertyId::Value}};
// The start of an application calls them.
constexpr OzrMethodEntry rootMethods[] = {
    Acts("_get_nc", MethodId::Post, "void", {1, anyNumber}, "url, object"),
    Acts("_get_ncs", MethodId::PostAll, "void", {1, anyNumber}, "url, object"),
};
constexpr OzrClassEntry plainRoot{
    .name = "root",
    .kind = ClassKind::Container,
    .flags = {.topLevel = true, .arrayedChildren = true},
    .baseClass = "Object",
    .factory = CreatePlainObject,
    .properties = rootProperties,
    .methods = rootMethods,
};
constexpr const OzrClassEntry* rootClasses[] = {&plainRoot};

} // namespace

const OzrPackageEntry systemPackage{
    .name = "System",
    .messageName = "func",
    .messageFile = "func_msg.xml",
    .classes = classes,
    .constants = constants,
    .operators = {&arrayIndexOperator, 1},
};

const OzrPackageEntry plainRootPackage{.name = "Standard", .classes = rootClasses};
