#include "engine/classes/system_package.h"

#include "engine/classes/core_classes.h"
#include "engine/classes/global_object.h"
#include "engine/core/object_class.h"
#include "engine/core/property_ids.h"

namespace {

constexpr const OzrClassEntry* classes[] = {
    &objectClass, &functionClass, &eventClass, &exceptionClass, &recordClass, &systemObjectClass, &globalObjectClass,
};

constexpr OzrPropertyEntry rootProperties[] = {{.name = "Value", .id = PropertyId::Value}};
constexpr OzrClassEntry plainRoot{
    .name = "root",
    .kind = ClassKind::Container,
    .flags = {.topLevel = true, .arrayedChildren = true},
    .baseClass = "Object",
    .factory = CreatePlainObject,
    .properties = rootProperties,
};
constexpr const OzrClassEntry* rootClasses[] = {&plainRoot};

} // namespace

const OzrPackageEntry systemPackage{
    .name = "System", .messageName = "func", .messageFile = "func_msg.xml", .classes = classes};

const OzrPackageEntry plainRootPackage{.name = "Standard", .classes = rootClasses};
