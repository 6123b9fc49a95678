#include "svg/shapes/svg_image.h"

void SvgImage::Load(const SvgImageLoader& loader) {
    const std::string href = Href();
    if (href.empty() || (picture_ && picture_->href == href)) return;
    picture_.reset();
    if (plat::OwnedBitmap bitmap = loader ? loader(href) : plat::OwnedBitmap())
        picture_ = std::make_unique<Picture>(Picture{href, std::move(bitmap)});
}

SvgBox SvgImage::Frame() const {
    const SvgPoint corner = PointAt(Code::X, Code::Y), size = PointAt(Code::Width, Code::Height);
    return {corner.x, corner.y, size.x, size.y};
}

void SvgImage::Build(SvgRenderer&, Look& look) {
    look.style.fill.isOn = true;
    look.style.stroke.isOn = false;
    look.outline.AddRectangle(Frame());
}

void SvgImage::DrawFill(SvgRenderer&, plat::HDC dc, const Paint*) const {
    const SvgMatrix& m = GetTotalTransform();
    if (!picture_ || !(m.LargestStretch() < 1e5) || !(m.translation.Length() < 1e7)) return;
    const plat::OwnedDc source(plat::CreateCompatibleDC(nullptr));
    plat::SelectObject(source, picture_->bitmap);
    const plat::SIZE size = plat::GetBitmapSize(picture_->bitmap);
    const SvgBox frame = Frame();
    const plat::POINT corner = svg::Truncate(SvgPoint{frame.x, frame.y});

    const plat::DcScope transformed(dc);
    plat::SetWorldTransform(dc, {m.m11, m.m21, m.m12, m.m22, m.translation.x, m.translation.y});
    plat::SetStretchBltMode(dc, plat::COLORONCOLOR);
    plat::StretchBlt(
        dc,
        {corner.x, corner.y, corner.x + svg::Truncate(frame.width), corner.y + svg::Truncate(frame.height)},
        source, {0, 0, size.cx, size.cy}, plat::SRCCOPY);
}
