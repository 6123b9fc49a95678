#include "engine/core/object/object_class.h"

#include "engine/core/object/ozr_object.h"

OzrObject* CreatePlainObject(IOzrContext& context, const OzrClassDescriptor& itsClass,
                             std::string_view name) {
    return new OzrObject(context, itsClass, name);
}

namespace {

constexpr OzrMethodEntry methods[] = {
    {.name = "Delete", .id = MethodId::Delete, .changesAll = false},
    {.name = "PostEvent",
     .id = MethodId::PostEvent,
     .hasResult = true,
     .maxArguments = 2,
     .keepsObject = true,
     .arguments = "event, name"},
    {.name = "DeleteChild", .id = MethodId::DeleteChild, .changesAll = false},
    {.name = "Clear", .id = MethodId::Clear},
    {.name = "ClearChild", .id = MethodId::ClearChild},
    {.name = "FindChild",
     .id = MethodId::FindChild,
     .returnType = "Reference",
     .hasResult = true,
     .minArguments = 1,
     .maxArguments = 1,
     .keepsObject = true,
     .arguments = "name"},
    {.name = "FindObject",
     .id = MethodId::FindObject,
     .returnType = "Reference",
     .hasResult = true,
     .minArguments = 1,
     .maxArguments = 2,
     .keepsObject = true,
     .arguments = "name, mode"},
    {.name = "GetChildObjects",
     .id = MethodId::GetChildObjects,
     .returnType = "Array",
     .hasResult = true,
     .keepsObject = true},
    {.name = "Append",
     .id = MethodId::Append,
     .minArguments = 1,
     .maxArguments = 2,
     .changesAll = false,
     .arguments = "object, name"},
};

constexpr OzrConstantEntry constants[] = {
    {.name = "FIND_CHILD", .type = OzrDataType::Number, .number = 0},
    {.name = "FIND_ANCESTOR", .type = OzrDataType::Number, .number = 1},
    {.name = "FIND_SCOPEPATH", .type = OzrDataType::Number, .number = 2},
    {.name = "FIND_EVENTPATH", .type = OzrDataType::Number, .number = 3},
};

} // namespace

const OzrClassEntry objectClass{
    .name = "Object",
    .valueType = OzrDataType::Integer,
    .flags = {.notAsElement = true, .notInArrays = true, .arrayedChildren = true},
    .factory = CreatePlainObject,
    .number = 0x8000,
    .methods = methods,
    .constants = constants,
};
