#include "engine/controls/labels/picture_slot.h"

#include "engine/classes/errors/ext_errors.h"
#include "engine/core/object/ozr_object_manager.h"
#include "engine/display/drawing/image_draw.h"
#include "platform/ui/drawing/handles.h"

#include <algorithm>

bool PictureSlot::Set(OzrData source, const char* caller) {
    IOzrContext& context = owner_.Context();
    if (!context.ResolveReference(source)) return false;
    if (source.IsNull() || (source.IsReference() && !source.Node())) {
        context.Errors().SetError("EXT", ExtErrors::InvalidReference, {caller});
        return false;
    }
    const NodeRef<OzrImage> image = OzrImage::Of(source) ? NodeRef(OzrImage::Of(source)) : Load(source);
    if (!image) return false;
    chosen_ = ImageLink(image.get(), [this] { return MarkNew(); });
    return MarkNew();
}

NodeRef<OzrImage> PictureSlot::Load(OzrData url) const {
    IOzrContext& context = owner_.Context();
    if (!context.ToString(url)) return {};
    auto image = NodeRef<OzrImage>::Adopt(
        static_cast<OzrImage*>(context.Objects().CreateObjectByClassName("Image", {})));
    OzrData ignored;
    if (!image || !image->CallMethod(image->Class().FindMethod("LoadImage")->id, {&url, 1}, ignored))
        return {};
    return image;
}

bool PictureSlot::Reset() {
    chosen_.Reset();
    return MarkNew();
}

void PictureSlot::Release() {
    chosen_.Reset();
    shown_ = {};
}

bool PictureSlot::MarkNew() {
    isNew_ = true;
    owner_.MarkChanged();
    return true;
}

bool PictureSlot::Update() {
    if (!std::exchange(isNew_, false)) return false;
    shown_ = NodeRef(chosen_.get());
    if (shown_) shown_->Prepare();
    return true;
}

void PictureSlot::Draw(plat::HDC dc, const plat::RECT& place, plat::SIZE size) const {
    if (!shown_ || place.IsEmpty()) return;
    const plat::ClipScope clip(dc, place);
    shown_->Draw(dc, {place.left, place.top, place.left + size.cx, place.top + size.cy});
}

PictureLook PictureLook::Of(OzrDisplayObjectBase& object) {
    const auto size = [&](int id) { return std::clamp(object.IntegerOf(id), sizeRange.low, sizeRange.high); };
    return {.horzPlacement = object.IntegerOf(ControlId::HorzPlacement),
            .vertPlacement = object.IntegerOf(ControlId::VertPlacement),
            .resize = object.IntegerOf(ControlId::Resize),
            .spacing = size(ControlId::Spacing),
            .room = {size(ControlId::ImageWidth), size(ControlId::ImageHeight)}};
}

plat::SIZE PictureLook::DrawnSize(plat::SIZE picture, const DeviceScaler& scaler) const {
    const plat::SIZE units = ImageDrawBase::FitImageSize(resize, picture, room);
    return {scaler.ScaleByFirstFactor(units.cx), scaler.ScaleBySecondFactor(units.cy)};
}
