#include "engine/display/page/svg_background.h"

#include "engine/display/drawing/rectangles.h"
#include "platform/base/system/clock.h"
#include "platform/ui/window/window.h"

namespace {

constexpr double usualResolution = 96;

SvgColor ColorOf(plat::COLORREF color) {
    return {(color & 0xFF) << 16 | (color & 0xFF00) | (color >> 16 & 0xFF)};
}

SvgPoint ResolutionOf(const SvgBackground::Look& look) {
    // Divided last: a resolution just below 96 would cost each size that is cut a whole pixel.
    const double resolution = usualResolution * (look.isHighQuality ? 2 : 1);
    return {look.scaler.HorizontalFactor() * resolution / DeviceScaler::one,
            look.scaler.VerticalFactor() * resolution / DeviceScaler::one};
}

// A window can hold hundreds of drawings without an end. So one that uses up its time leaves half of it to
// the next; the rest comes back as time goes by.
struct PaintingTime {
    double seconds = SvgDocument::longestWork;
    uint32_t start = 0;
};
thread_local PaintingTime timeLeft;

double TimeForPainting() {
    const double passed = (plat::TickCount() - timeLeft.start) / 1000.0;
    return std::min(timeLeft.seconds + passed, SvgDocument::longestWork);
}

// Four pixels make one.
void Reduce(const SvgPixelBuffer& large, const SvgPixelBuffer& small, int height) {
    constexpr uint32_t outer = 0xFF00FF, green = 0x00FF00;
    for (int y = 0; y < height; ++y) {
        const std::span<uint32_t> upper = large.Row(2 * y), lower = large.Row(2 * y + 1), row = small.Row(y);
        for (size_t x = 0; x < row.size(); ++x) {
            const auto mean = [&](uint32_t channels) {
                const uint32_t sum = (upper[2 * x] & channels) + (upper[2 * x + 1] & channels) +
                                     (lower[2 * x] & channels) + (lower[2 * x + 1] & channels);
                return sum >> 2 & channels;
            };
            row[x] = SvgPixelBuffer::opaque | mean(outer) | mean(green);
        }
    }
}

} // namespace

bool SvgBackground::Paint(plat::HWND window, plat::HDC dc, const plat::RECT& visible, const Look& look) {
    if (visible.IsEmpty()) return false;
    constexpr double most = SvgDocument::longestWork;
    const bool wasShort = document_->LacksCopies(), canBeWhole = seconds_ < most && TimeForPainting() == most;
    if (!picture_ || look != look_ || !Covers(covered_, visible) || (wasShort && canBeWhole)) {
        RenderBackgroundPicture(visible, look);
        if (!picture_) return false;
        // A strip of it would not fit to what shows of the last one.
        if (wasShort || document_->LacksCopies()) plat::InvalidateRect(window, nullptr, true);
        looksLeft_ = 5;
    }
    // By then all of its time is back, even if the timer comes a little early, unless another drawing has
    // taken it. Who had least comes first: behind drawings without an end that is an ordinary one.
    if (document_->LacksCopies() && seconds_ < most && looksLeft_-- > 0)
        plat::SetTimer(window, copiesTimer, static_cast<int>(1200 * (most + 2 * seconds_)));
    plat::BitBlt(dc, 0, 0, visible.Width(), visible.Height(), picture_->Dc(), visible.left - covered_.left,
                 visible.top - covered_.top, plat::SRCCOPY);
    return true;
}

void SvgBackground::RenderBackgroundPicture(const plat::RECT& area, const Look& look) try {
    picture_.reset();
    const int zoom = look.isHighQuality ? 2 : 1;
    document_->SetResolution(ResolutionOf(look));
    document_->SetOrigin({-1.0 * zoom * area.left, -1.0 * zoom * area.top});
    SvgPixelBuffer drawn({0, 0, zoom * area.Width(), zoom * area.Height()}, ColorOf(look.color));
    seconds_ = TimeForPainting();
    if (!document_->Prepare() || !document_->Render(drawn.Dc(), seconds_)) return;
    if (document_->LacksCopies()) timeLeft = {std::max(seconds_ / 2, 0.01), plat::TickCount()};
    if (look.isHighQuality) {
        Reduce(drawn, picture_.emplace(plat::RECT{0, 0, area.Width(), area.Height()}, SvgColor{}),
               area.Height());
    } else {
        picture_.emplace(std::move(drawn));
    }
    covered_ = area;
    look_ = look;
} catch (const std::bad_alloc&) {
    // The page's colour shows in its place.
}

std::optional<SvgPoint> SvgBackground::PrepareFor(const Look& look) {
    const SvgPoint wanted = ResolutionOf(look);
    if (document_->GetResolution() != wanted) {
        document_->SetResolution(wanted);
        if (!document_->Prepare()) return {};
    }
    document_->SetOrigin({});
    return SvgPoint{wanted.x / usualResolution, wanted.y / usualResolution};
}

xmlNode* SvgBackground::ElementAt(SvgPoint point, const Look& look) {
    const std::optional<SvgPoint> unit = PrepareFor(look);
    return unit ? document_->ElementFromPoint({point.x * unit->x, point.y * unit->y}) : nullptr;
}

std::optional<SvgBox> SvgBackground::BoundsOf(xmlNode& element, const Look& look) {
    const std::optional<SvgPoint> unit = PrepareFor(look);
    const std::optional<SvgBox> box = unit ? document_->GetElementBounds(&element) : std::nullopt;
    if (!box) return {};
    return SvgBox{box->x / unit->x, box->y / unit->y, box->width / unit->x, box->height / unit->y};
}
