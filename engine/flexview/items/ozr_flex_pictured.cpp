#include "engine/flexview/items/ozr_flex_pictured.h"

#include "engine/classes/errors/ext_errors.h"
#include "engine/display/drawing/image_draw.h"
#include "engine/display/picture/ozr_image_list.h"

#include <algorithm>

bool OzrFlexPictured::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    if (id == FlexMethod::SetImage) return SetImage(arguments[0]);
    if (id != FlexMethod::ResetImage) return OzrFlexData::CallMethod(id, arguments, result);
    wanted_.Reset();
    MarkChanged();
    return true;
}

bool OzrFlexPictured::SetImage(OzrData value) {
    if (!Context().ResolveReference(value) || !value.IsReference(ReferenceKind::Object)) return false;
    if (!value.Node()) return RaiseFlexError(*this, ExtErrors::NoImageList);
    auto* list = dynamic_cast<OzrImageList*>(value.Node());
    if (!list) return false;
    wanted_ = ImageLink(list, [this] { return MarkChanged(), true; });
    MarkChanged();
    return true;
}

void OzrFlexPictured::ReleaseReferences() {
    wanted_.Reset();
    shown_ = {};
    OzrFlexData::ReleaseReferences();
}

void OzrFlexPictured::ApplyProperties() {
    shown_ = NodeRef<OzrImage>(wanted_.get());
    if (shown_) shown_->Prepare();
    OzrFlexData::ApplyProperties();
}

plat::RECT OzrFlexPictured::DrawImage(const FlexDrawInfo& info, const plat::RECT& content,
                                      plat::TextView text, bool centersByDefault) const {
    constexpr int inProportion = 1, left = 1, middle = 2;
    const plat::SIZE cell = shown_ ? shown_->GetImageSize() : plat::SIZE();
    if (cell.cx <= 0 || content.IsEmpty()) return content;
    const DeviceScaler& scaler = info.canvas.Scaler();
    const plat::RECT area = info.canvas.Pixels(content);
    plat::SIZE size{scaler.ScaleByFirstFactor(cell.cx), scaler.ScaleBySecondFactor(cell.cy)};
    if (size.cy > area.Height())
        size = ImageDrawBase::FitImageSize(inProportion, size, {size.cx, area.Height()});

    ImageDrawDisplay drawer(info.canvas.Dc());
    drawer.SetBorderKind(Border().value_or(BorderKind::None));
    const auto cells =
        ImageDrawBase::ResolveAlignment(HorizontalAlign(), VerticalAlign(), left, middle, centersByDefault);
    const ImageDrawBase::Layout layout = drawer.DrawContent(area, size, cells, text);
    static_cast<OzrImageList&>(*shown_).DrawImage(info.canvas.Dc(), layout.picture, info.cell->prop.icon);

    // A little more room, or rounding could break a line that has just fitted.
    const plat::RECT caption = scaler.UnscaleRect(layout.caption);
    if (caption.IsEmpty()) return caption;
    return {caption.left, content.top, std::min(caption.right + 2, content.right), content.bottom};
}
