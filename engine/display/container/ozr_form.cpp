#include "engine/display/container/ozr_form.h"

#include "engine/classes/member_rows.h"
#include "engine/display/object/ozr_root_base.h"
#include "engine/display/scale/scale_properties.h"

namespace {

constexpr std::array ownProperties = {
    ScaleProperty("HorizontalScale", DisplayId::HorizontalScale),
    ScaleProperty("VerticalScale", DisplayId::VerticalScale),
    ScaleProperty("FontScale", DisplayId::FontScale),
};
constexpr auto properties =
    JoinRows(pageProperties, backgroundProperties, ownProperties, scaleProperties, displayProperties);

} // namespace

const OzrClassEntry formClass{
    .name = "Form",
    .kind = ClassKind::Container,
    .flags = {.attachable = true, .innerDisplay = true, .arrayedChildren = true, .inForms = true},
    .baseClass = "ContainerObject",
    .factory = MakeObject<OzrForm>,
    .properties = properties,
    .methods = backgroundMethods,
    .events = pageEvents,
};

bool OzrForm::IsPageOfRoot() const {
    return ParentObject() && ParentObject() == Context().Root();
}

DeviceScaler OzrForm::ContentScaler() const {
    return ownScale_ == DeviceScaler() ? Scaler() : Scaler().Times(ownScale_);
}

// The page has every pixel of the view, whatever rounding does to its units.
plat::RECT OzrForm::PlaceInParent() const {
    const plat::RECT place = OzrPage::PlaceInParent();
    const auto page = IsPageOfRoot() ? Root().GetPageSize() : std::nullopt;
    return page ? plat::RECT{place.left, place.top, place.left + page->cx, place.top + page->cy} : place;
}

bool OzrForm::Create() {
    const auto page = IsPageOfRoot() ? Root().GetPageSize() : std::nullopt;
    if (page && Host().scale.fitsFirstForm) {
        Host().scale.Fit({Width(), Height()}, *page);
        Root().FitPage(true);
    }
    return OzrPage::Create();
}

bool OzrForm::Update() {
    if (IsPageOfRoot()) {
        const plat::RECT now = plat::GetWindowRect(GetWindowHandle()), wanted = PlaceInParent();
        if (now.Width() != wanted.Width() || now.Height() != wanted.Height()) SetPending(SizeX | SizeY);
    }
    return OzrPage::Update();
}

bool OzrForm::SetProperty(int id, const OzrData& value, bool notify) {
    if (IsScaleProperty(id)) return SetScale(id, value, notify);
    if (id == PropertyId::Width || id == PropertyId::Height) return SetSize(id, value, notify);
    return OzrPage::SetProperty(id, value, notify);
}

bool OzrForm::SetScale(int id, const OzrData& value, bool notify) {
    const std::optional<DeviceScaler> wanted = WithScaleProperty(ownScale_, *this, id, value);
    if (!wanted) return false;
    if (std::exchange(ownScale_, *wanted) != *wanted) MarkScaleChanged();
    return OzrPage::SetProperty(id, value, notify);
}

// A root that has a page size decides; other roots, and dialogs, follow their form.
bool OzrForm::SetSize(int id, const OzrData& value, bool notify) {
    if (isResizingFrame_) return true;
    const bool isWidth = id == PropertyId::Width;
    if (const auto page = IsPageOfRoot() ? Root().PageUnits() : std::nullopt)
        return OzrPage::SetProperty(id, OzrData::OfInteger(isWidth ? page->cx : page->cy), notify);
    const int before = IntegerOf(id);
    if (!OzrPage::SetProperty(id, value, notify)) return false;
    if (IntegerOf(id) != before) ResizeFrame(isWidth, notify);
    return true;
}

void OzrForm::ResizeFrame(bool hasNewWidth, bool notify) {
    OzrDisplayObjectBase* frame = ParentDisplay();
    if (!frame || !frame->Class().Flags().topLevel) return;
    const plat::SIZE extent = frame->GetFrameExtent(Width(), false);
    const int width = Width() + extent.cx, height = Height() + extent.cy;
    if (IsPageOfRoot()) {
        if (hasNewWidth) Root().SetFrameWidth(width);
        return Root().SetFrameHeight(height);
    }
    isResizingFrame_ = true;
    if (hasNewWidth) {
        // The dialog is to see a change in any case.
        if (frame->Width() == width) frame->SetProperty(PropertyId::Width, OzrData::OfInteger(1), notify);
        frame->SetProperty(PropertyId::Width, OzrData::OfInteger(width), notify);
    }
    frame->SetProperty(PropertyId::Height, OzrData::OfInteger(height), notify);
    isResizingFrame_ = false;
}
