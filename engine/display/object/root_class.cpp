// The members of the class "root".
#include "engine/classes/member_rows.h"
#include "engine/display/object/ozr_root_base.h"
#include "engine/display/scale/scale_properties.h"

namespace {

constexpr std::array ownProperties = {
    OzrPropertyEntry{.name = "Value", .id = PropertyId::Value},
    OzrPropertyEntry{.name = "Title", .id = DisplayId::Title, .type = OzrDataType::String},
    ColorProperty("BgColor", DisplayId::BgColor),
};
constexpr auto properties = JoinRows(ownProperties, displayProperties, tabKeyProperties, scaleProperties);

// The start of an application calls them.
constexpr OzrMethodEntry methods[] = {
    Changes("_get_nc", MethodId::Post, "void", {1, anyNumber}, "url, object"),
    Changes("_get_ncs", MethodId::PostAll, "void", {1, anyNumber}, "url, object"),
};

} // namespace

const OzrClassEntry rootClass{
    .name = "root",
    .kind = ClassKind::Container,
    .flags = {.topLevel = true, .arrayedChildren = true, .singleChild = true},
    .itemClass = "+Form",
    .baseClass = "DisplayObject",
    .properties = properties,
    .methods = methods,
    .events = displayEvents,
};
