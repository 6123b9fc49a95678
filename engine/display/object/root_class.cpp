// The members of the class "root".
#include "engine/classes/member_rows.h"
#include "engine/display/object/ozr_root_base.h"
#include "engine/display/object/root_members.h"
#include "engine/display/scale/scale_properties.h"

namespace {

constexpr std::array ownProperties = {
    OzrPropertyEntry{.name = "Value", .id = PropertyId::Value},
    OzrPropertyEntry{.name = "Title", .id = DisplayId::Title, .type = OzrDataType::String},
    ColorProperty("BgColor", DisplayId::BgColor),
    OzrPropertyEntry{.name = "ShellId", .id = RootId::ShellId, .type = OzrDataType::String},
    FlagProperty("Embedded", RootId::Embedded, falseTrue),
    FlagProperty("ReSize", RootId::ReSize, trueFalse),
    FlagProperty("MinimizeBox", RootId::MinimizeBox, trueFalse),
    IntegerProperty("DisplayOrient", RootId::DisplayOrient, nullptr),
    IntegerProperty("Indicator", RootId::Indicator, nullptr),
    IntegerProperty("HttpTimeout", RootId::HttpTimeout, nullptr),
    FlagProperty("UseHttpPreconfig", RootId::UseHttpPreconfig, trueFalse),
    IntegerProperty("AutoDial", RootId::AutoDial, nullptr),
    OzrPropertyEntry{.name = "DialEntry", .id = RootId::DialEntry, .type = OzrDataType::String},
    IntegerProperty("HttpRetryTime", RootId::HttpRetryTime, nullptr),
};
constexpr auto properties = JoinRows(ownProperties, displayProperties, tabKeyProperties, scaleProperties);

// Only the runtime has such a service.
constexpr OzrMethodEntry Service(OzrMethodEntry row) {
    row.atDesign = row.hasResult ? AtDesign::Refused : AtDesign::Ignored;
    return row;
}

constexpr OzrMethodEntry methods[] = {
    Service(Acts("Login", RootMethod::Login, "void", {0, 4}, "server, path, user, password")),
    Service(Acts("Logout", RootMethod::Logout, "void")),
    Service(Changes("SetWareki", RootMethod::SetWareki, "void", 3, "name, symbol, start")),
    Service(Reads("DeleteCache", RootMethod::DeleteCache, "void", {0, 1}, "url")),
    Service(Reads("CacheSetup", RootMethod::CacheSetup, "void")),
    Service(Acts("DecideValue", RootMethod::DecideValue, "void")),
    Service(Reads("SetBookMark", RootMethod::SetBookMark, "void", {1, 2}, "url, title")),
    Service(Reads("RemBookMark", RootMethod::RemBookMark, "void", 1, "url")),
    Service(Reads("GetBookMark", RootMethod::GetBookMark, "Record[]")),
    Service(Acts("ShowMenu", RootMethod::ShowMenu, "void", 1, "bars")),
    Service(Reads("CopyString", RootMethod::CopyString, "void", 1, "text")),
    Service(Reads("PasteString", RootMethod::PasteString, "String")),
    Service(Reads("ShowSIP", RootMethod::ShowSip, "void", 1, "mode")),
    Service(Reads("Dial", RootMethod::Dial, "boolean", 1, "action")),
    Service(Reads("GetPowerState", RootMethod::GetPowerState, "Record")),
    Service(Reads("SetUserSIP", RootMethod::SetUserSip, "void", 2, "mode, library")),
    // The start of an application calls these.
    Acts("_get_nc", MethodId::Post, "void", {1, anyNumber}, "url, object"),
    Acts("_get_ncs", MethodId::PostAll, "void", {1, anyNumber}, "url, object"),
};

constexpr std::array ownEvents = {
    OzrEventEntry{.name = "Close", .code = RootEvent::Close, .handler = "OnClose"},
    OzrEventEntry{.name = "WindowStateChanged",
                  .code = RootEvent::WindowStateChanged,
                  .handler = "OnWindowStateChanged"},
    OzrEventEntry{.name = "ExternalCall", .code = RootEvent::ExternalCall, .handler = "OnExternalCall"},
    OzrEventEntry{
        .name = "PowerStateChanged", .code = RootEvent::PowerStateChanged, .handler = "OnPowerStateChanged"},
};
constexpr auto events = JoinRows(displayEvents, ownEvents);

constexpr OzrConstantEntry Number(const char* name, int32_t value) {
    return {.name = name, .integer = value};
}

constexpr OzrConstantEntry constants[] = {
    // ShowMenu
    Number("Hide", 0),
    Number("CommandBar", 1),
    Number("StatusBar", 2),
    Number("TaskBar", 4),
    Number("SIPBar", 8),
    // Dial and AutoDial
    Number("Off", 0),
    Number("Up", 1),
    Number("Down", 2),
    Number("Silent", 4),
    Number("DownAlt", 8),
    // DisplayOrient
    Number("deg0", 0),
    Number("deg90", 1),
    Number("deg180", 2),
    Number("deg270", 4),
    // Indicator
    Number("indOff", 0),
    Number("indEngine", 1),
    Number("indFile", 2),
    Number("indNet", 4),
    Number("indAll", 15),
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
    .events = events,
    .constants = constants,
};
