#include "engine/display/object/ozr_root_base.h"

#include "engine/classes/errors/pkg_errors.h"
#include "engine/core/object/object_walkers.h"
#include "engine/display/scale/scale_properties.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/ui/services/system.h"

std::optional<plat::SIZE> OzrRootBase::PageUnits() {
    const std::optional<plat::SIZE> pixels = GetPageSize();
    const ScreenScale& scale = ItsHost().scale;
    if (!pixels || scale.fitsFirstForm) return {};
    const plat::POINT units = scale.Scaler().UnscalePoint({pixels->cx, pixels->cy});
    return plat::SIZE{units.x, units.y};
}

void OzrRootBase::FitPage(bool notify) {
    static const NameKey formName("Form");
    const std::optional<plat::SIZE> size = PageUnits();
    if (!size) return;
    for (OzrNode* child = FirstChild(); child; child = child->NextSibling()) {
        OzrObject& object = *AsObject(child);
        if (object.IsDeleted() || !object.IsKindOfClassName(formName)) continue;
        object.SetProperty(PropertyId::Width, OzrData::OfInteger(size->cx), notify);
        object.SetProperty(PropertyId::Height, OzrData::OfInteger(size->cy), notify);
        return object.MarkChanged(); // its pixels can differ where its units do not
    }
}

bool OzrRootBase::OnChildAdded(OzrNode& child) {
    if (AsObject(&child)->Class().IsDisplay()) FitPage(false);
    return OzrDisplayObjectMethod::OnChildAdded(child);
}

// In a narrow frame the menu wraps into a second and a third row.
plat::SIZE OzrRootBase::GetFrameExtent(int clientWidth, bool withoutBar) {
    constexpr int twoRows = 172, threeRows = 114, standardBar = 19, edges = 2;
    const int menu = menuBar ? plat::GetSystemMetrics(plat::SM_CYMENU) : 0;
    const int moreRows = menuBar ? (clientWidth <= twoRows) + (clientWidth <= threeRows) : 0;
    const int bar = withoutBar ? standardBar : GetBarHeight().value_or(standardBar);
    return {2 * plat::GetSystemMetrics(plat::SM_CYFRAME) + edges,
            2 * plat::GetSystemMetrics(plat::SM_CXFRAME) + plat::GetSystemMetrics(plat::SM_CYCAPTION) + menu +
                moreRows * (menu - 1) + bar + edges};
}

// The factors are the host's, since they outlast the application.
bool OzrRootBase::ReadProperty(int id, OzrData& value) {
    if (!IsScaleProperty(id)) return OzrDisplayObjectMethod::ReadProperty(id, value);
    value.SetNumber(double(FactorOfProperty(ItsHost().scale.chosen, id)) / DeviceScaler::one);
    return true;
}

bool OzrRootBase::SetProperty(int id, const OzrData& value, bool notify) {
    if (!IsScaleProperty(id)) return OzrDisplayObjectMethod::SetProperty(id, value, notify);
    DeviceScaler& chosen = ItsHost().scale.chosen;
    const std::optional<DeviceScaler> wanted = WithScaleProperty(chosen, *this, id, value);
    OzrPropertySlot* slot = wanted ? GetPropertyEntry(id) : nullptr;
    if (!slot) return false;
    if (std::exchange(chosen, *wanted) == *wanted) return true;
    MarkScaleChanged();
    FitPage(notify);
    return CommitPropertyValue(true, *slot, value, notify);
}

void OzrRootBase::OnTreeChanged() {
    ContextOf(*this).RequestSync();
}

bool OzrRootBase::SetPaletteColor(int entry, int red, int green, int blue) {
    if (!DisplayPalette::Has(entry)) {
        Context().Errors().SetError("PKG", PkgErrors::WrongPaletteEntry);
        return false;
    }
    const auto isChannel = [](int value) { return value >= 0 && value <= 255; };
    if (!isChannel(red) || !isChannel(green) || !isChannel(blue)) return true;
    Palette().SetColor(entry, plat::RGB(red, green, blue));
    if (!IsRunEdition()) return true;
    OzrObjectWalker walker(this);
    while (OzrObject* each = walker.MoveNext())
        if (each->Class().IsDisplay() && each->IsCreated())
            plat::InvalidateRect(static_cast<OzrDisplayObjectBase*>(each)->GetWindowHandle(), nullptr, true);
    return true;
}
