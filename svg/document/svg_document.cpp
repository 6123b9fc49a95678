#include "svg/document/svg_document.h"

#include "platform/ui/drawing/pixels.h"
#include "svg/document/print_tiles.h"
#include "svg/resources/svg_pixel_buffer.h"
#include "svg/shapes/svg_image.h"
#include "xml/dom/xml_document.h"
#include "xml/dom/xml_tree_walker.h"

using enum SvgElementKind;

namespace {

bool IsOneOf(const SvgElement* element, std::initializer_list<SvgElementKind> kinds) {
    return element && std::ranges::count(kinds, element->Kind()) > 0;
}

bool CanBeReferredTo(const SvgElement& element) {
    return IsOneOf(&element, {Symbol, ClipPath, Mask, RadialGradient, LinearGradient}) ||
           IsOneOf(SvgElement::Of(element.parentNode()), {Defs, Symbol, Mask});
}

} // namespace

SvgDocument::SvgDocument(SvgElement& root) : root_(&root), renderer_(std::make_unique<SvgRenderer>()) {}

SvgDocument::~SvgDocument() = default;

bool SvgDocument::IsSvgElement(xmlNode* node) {
    return IsOneOf(SvgElement::Of(node), {Svg});
}

std::unique_ptr<SvgDocument> SvgDocument::FromXml(xmlDocument* document) {
    for (xmlNode* node = document; node; node = xmlNextNode<std::string>(node, document))
        if (IsSvgElement(node)) return std::unique_ptr<SvgDocument>(new SvgDocument(*SvgElement::Of(node)));
    return nullptr;
}

bool SvgDocument::Prepare(const SvgImageLoader& imageLoader) try {
    renderer_->Restart(*root_, resolution_);
    root_->SetAttribute("transform", "scale(1.000000,1.000000)");
    std::vector<xmlRef<SvgImage>> images; // scripts can run while they load
    for (xmlNode* node = root_.get(); node; node = xmlNextNode<std::string>(node, root_.get())) {
        SvgElement* element = SvgElement::Of(node);
        if (element && CanBeReferredTo(*element)) renderer_->AddElement(*element);
        if (IsOneOf(element, {Image})) images.emplace_back(static_cast<SvgImage*>(element));
    }
    for (const auto& image : images) image->Load(imageLoader);
    return true;
} catch (const std::bad_alloc&) {
    return false;
}

bool SvgDocument::Render(plat::HDC dc, double seconds) try {
    if (!dc) return false;
    const plat::DcScope restored(dc);
    plat::SetViewportOrg(dc, svg::Truncate(origin_));
    if (const auto page = plat::GetPrinterPage(dc)) {
        Print(dc, *page);
    } else {
        renderer_->pass = {.secondsLeft = seconds};
        root_->Render(*renderer_, dc);
    }
    lacksCopies_ = renderer_->pass.isLate;
    return true;
} catch (const std::bad_alloc&) {
    return false;
}

void SvgDocument::Print(plat::HDC dc, const plat::RECT& page) {
    plat::IntersectClipRect(dc, page.left, page.top, page.right, page.bottom);
    renderer_->pass = {.isPrinting = true};
    root_->Render(*renderer_, dc);
    const plat::POINT origin = plat::GetViewportOrg(dc);
    for (const plat::RECT& tile : BuildPrintTiles(renderer_->pass.rasterList)) {
        const SvgPixelBuffer picture(tile.MovedBy(-origin.x, -origin.y), {SvgColor::white});
        renderer_->pass = {};
        root_->Render(*renderer_, picture.Dc());
        picture.CopyTo(dc);
    }
}

xmlNode* SvgDocument::ElementFromPoint(SvgPoint device) {
    SvgElement* result = nullptr;
    renderer_->pass = {.secondsLeft = longestWork};
    const SvgPoint middle = svg::PointOf(svg::Round(device - origin_)) + SvgPoint{0.5, 0.5};
    if (root_->Update(*renderer_)) root_->HitTest(*renderer_, middle, result);
    return result;
}

std::optional<SvgBox> SvgDocument::GetElementBounds(xmlNode* node) {
    SvgElement* element = SvgElement::Of(node);
    renderer_->pass = {.secondsLeft = longestWork};
    return element && element->Update(*renderer_) ? element->GetBounds(*renderer_) : std::nullopt;
}
