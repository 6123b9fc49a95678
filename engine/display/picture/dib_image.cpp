#include "engine/display/picture/dib_image.h"

#include "platform/base/files/files.h"
#include "platform/ui/drawing/gdi.h"
#include "platform/ui/drawing/pictures.h"

#include <algorithm>
#include <deque>

// Shrinking reads every pixel, so the last few small copies are kept.
struct DibImage::Pixels {
    QImage whole;
    std::deque<QImage> shrunk;

    const QImage& For(QSize shown) {
        constexpr size_t mostCopies = 8;
        const QSize size = shown.boundedTo(whole.size());
        if (size == whole.size()) return whole;
        const auto found = std::ranges::find(shrunk, size, &QImage::size);
        if (found != shrunk.end()) return *found;
        if (shrunk.size() == mostCopies) shrunk.pop_front();
        return shrunk.emplace_back(whole.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    }
};

bool DibImage::LoadMemory(std::string_view bytes) {
    QImage picture = plat::LoadPicture(std::as_bytes(std::span(bytes)));
    pixels_ = picture.isNull() ? nullptr : std::make_shared<Pixels>(std::move(picture));
    return !IsEmpty();
}

bool DibImage::LoadFile(const std::string& name) {
    const auto bytes = plat::ReadFile(name);
    return LoadMemory(bytes ? std::string_view(*bytes) : std::string_view());
}

const QImage& DibImage::Picture() const {
    static const QImage none;
    return pixels_ ? pixels_->whole : none;
}

plat::SIZE DibImage::Size() const {
    return {Picture().width(), Picture().height()};
}

bool DibImage::Draw(plat::HDC dc, const plat::RECT& area, const plat::RECT* part) const {
    if (IsEmpty() || area.IsEmpty()) return false;
    if (part) {
        plat::DrawPicture(dc, area, Picture().copy(part->left, part->top, part->Width(), part->Height()));
    } else {
        plat::DrawPicture(dc, area, pixels_->For(plat::PixelsOf(dc, area)));
    }
    return true;
}
