#include "engine/display/ozr_root_base.h"

#include "engine/classes/member_rows.h"
#include "engine/core/object/object_walkers.h"
#include "engine/vm/context/ozr_context.h"

namespace {

constexpr std::array ownProperties = {
    OzrPropertyEntry{.name = "Value", .id = PropertyId::Value},
    OzrPropertyEntry{.name = "Title", .id = DisplayId::Title, .type = OzrDataType::String},
    ColorProperty("BgColor", DisplayId::BgColor),
};
constexpr auto properties = JoinRows(ownProperties, displayProperties);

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

void OzrRootBase::OnTreeChanged() {
    ContextOf(*this).RequestSync();
}

bool OzrRootBase::SetPaletteColor(int entry, int red, int green, int blue) {
    constexpr int noSuchEntry = 30;
    if (!DisplayPalette::Has(entry)) {
        Context().Errors().SetError("PKG", noSuchEntry);
        return false;
    }
    const auto isChannel = [](int value) { return value >= 0 && value <= 255; };
    if (!isChannel(red) || !isChannel(green) || !isChannel(blue)) return true;
    Palette().SetColor(entry, plat::RGB(red, green, blue));
    OzrObjectWalker walker(this);
    while (OzrObject* each = walker.MoveNext())
        if (each->Class().IsDisplay() && each->IsCreated())
            plat::InvalidateRect(static_cast<OzrDisplayObjectBase*>(each)->GetWindowHandle(), nullptr, true);
    return true;
}
