// The abstract classes of visible objects, with the methods that all of them have.
#include "engine/display/object/display_members.h"

namespace {

constexpr OzrMethodEntry Method(const char* name, int id, int16_t least = 0, int16_t most = 0,
                                const char* arguments = "", const char* returnType = "void") {
    return {.name = name,
            .id = static_cast<int16_t>(id),
            .returnType = returnType,
            .hasResult = std::string_view(returnType) != "void",
            .minArguments = least,
            .maxArguments = most,
            .changesAll = false,
            .atDesign = AtDesign::Ignored,
            .arguments = arguments};
}

// The designer cannot ask a user on behalf of the form that he designs.
constexpr OzrMethodEntry Question(const char* name, int id, int16_t most, const char* arguments) {
    OzrMethodEntry row = Method(name, id, 1, most, arguments, "integer");
    row.atDesign = AtDesign::Refused;
    return row;
}

// Later targets take one more argument, which nothing reads.
constexpr uint32_t firstLaterWord = 0x8100;
constexpr OzrMethodEntry Later(OzrMethodEntry row) {
    row.api = {.low = firstLaterWord};
    return row;
}
constexpr OzrMethodEntry Earlier(OzrMethodEntry row) {
    row.api = {.high = firstLaterWord};
    row.isOverload = true;
    return row;
}

constexpr OzrMethodEntry displayMethods[] = {
    Question("MessageBox", DisplayMethod::MessageBox, 3, "text, title, style"),
    Question("popupMenu", DisplayMethod::PopupMenu, -1, "item, ..."),
    Later(Method("SetTimer", DisplayMethod::SetTimer, 1, 2, "seconds, option")),
    Earlier(Method("SetTimer", DisplayMethod::SetTimer, 1, 1, "seconds")),
    Method("RemoveTimer", DisplayMethod::RemoveTimer),
    Later(Method("SetCursor", DisplayMethod::SetCursor, 0, 2, "cursor, option")),
    Earlier(Method("SetCursor", DisplayMethod::SetCursor, 0, 1, "cursor")),
    Method("ResetCursor", DisplayMethod::ResetCursor),
};
constexpr OzrMethodEntry focusMethods[] = {
    Method("SetFocus", DisplayMethod::SetFocus),
    Method("MoveFocus", DisplayMethod::MoveFocus, 0, 1, "direction"),
};

constexpr auto focusObjectProperties = JoinRows(displayProperties, focusProperties);
constexpr auto focusObjectEvents = JoinRows(displayEvents, focusEvents);
constexpr auto containerProperties = JoinRows(displayProperties, tabKeyProperties);

constexpr int32_t abstractClass = 0x8001;

} // namespace

const OzrClassEntry displayObjectClass{
    .name = "DisplayObject",
    .kind = ClassKind::Control,
    .baseClass = "NetObject",
    .number = abstractClass,
    .properties = displayProperties,
    .methods = displayMethods,
    .events = displayEvents,
};
const OzrClassEntry focusObjectClass{
    .name = "FocusObject",
    .kind = ClassKind::Control,
    .flags = {.focusable = true},
    .baseClass = "DisplayObject",
    .number = abstractClass,
    .properties = focusObjectProperties,
    .methods = focusMethods,
    .events = focusObjectEvents,
};
const OzrClassEntry containerObjectClass{
    .name = "ContainerObject",
    .kind = ClassKind::Container,
    .baseClass = "DisplayObject",
    .number = abstractClass,
    .properties = containerProperties,
    .events = displayEvents,
};
const OzrClassEntry editObjectClass{
    .name = "EditObject",
    .kind = ClassKind::Control,
    .flags = {.focusable = true},
    .baseClass = "FocusObject",
    .number = abstractClass,
    .properties = focusObjectProperties,
    .events = focusObjectEvents,
};
