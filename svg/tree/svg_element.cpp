#include "svg/tree/svg_element.h"

#include "svg/geometry/svg_text_scan.h"

using enum SvgElementKind;

SvgElement* SvgElement::Of(xmlNode* node) {
    if (!node || node->nodeType() != ELEMENT_NODE || node->namespaceCode() != SvgCodeSet) return nullptr;
    auto* element = static_cast<SvgElement*>(node);
    return element->Kind() == Desc || element->Kind() == Anchor ? nullptr : element;
}

bool SvgElement::Update(SvgRenderer& renderer) {
    return UpdateWithin(SvgRenderer::deepestLevel, renderer);
}

bool SvgElement::UpdateWithin(int levels, SvgRenderer& renderer) {
    if (this == renderer.Root()) return UpdateBelow(nullptr, renderer);
    SvgElement* above = Above();
    return above && levels > 1 && above->UpdateWithin(levels - 1, renderer) && UpdateBelow(above, renderer);
}

bool SvgElement::UpdateBelow(const SvgElement* above, SvgRenderer& renderer) {
    const int level = above ? above->state_->level + 1 : 0;
    if (level >= SvgRenderer::deepestLevel || (above && above != Above())) return false;
    if (!state_) state_ = std::make_unique<State>(*this);
    const uint64_t versionAbove = above ? above->state_->version : renderer.Version();
    if (state_->versionAbove == versionAbove) return true;
    state_->version = SvgRenderer::NewVersion();
    state_->level = level;
    Place(above, renderer);
    ReadAttributes(renderer);
    state_->versionAbove = versionAbove;
    return true;
}

// An svg element begins anew, and so do the places in a pattern's tile.
void SvgElement::Place(const SvgElement* above, const SvgRenderer& renderer) {
    const SvgElement* parent = Kind() == Svg ? nullptr : above;
    state_->units = parent ? parent->UnitsOfChildren(renderer) : SvgUnits();
    state_->opacity = GetOpacity(Code::Opacity, false) * (parent ? parent->GetGroupOpacity() : 1);
    SvgMatrix& transform = state_->transform = Units().ParseTransform(Attribute(Code::Transform));
    if (!parent) {
        transform.translation =
            SvgUnits{.resolution = renderer.Resolution()}.ToDevicePoint(transform.translation);
        if (above)
            transform = transform *
                        SvgMatrix::Translation(PointAt(Code::X, Code::Y, above->UnitsOfChildren(renderer)));
        state_->rigid = transform;
        return;
    }
    const auto outer = [parent](const SvgMatrix& matrix) {
        return parent->Kind() == Pattern ? SvgMatrix{.scale = matrix.scale} : matrix;
    };
    state_->rigid = outer(parent->state_->rigid) * Units().Unstretched(transform);
    transform = outer(parent->state_->transform) * transform;
}

void SvgElement::PlaceFor(const SvgElement& user, Code reference, const SvgRenderer& renderer) {
    const SvgElement* namer = &user;
    SvgMatrix outer;
    for (; !namer->state_->style.Reference(reference); namer = namer->GetParentElement())
        outer.translation = outer.translation - svg::PointOf(namer->Shift());
    if (namer->Kind() == Svg && namer != renderer.Root())
        namer = namer->Above(); // its own places are inside of it
    const SvgUnits units = namer->UnitsOfChildren(renderer);
    const SvgMatrix own = units.ParseTransform(Attribute(Code::Transform)),
                    transform = outer * namer->GetTotalTransform() * own;
    if (units == state_->units && transform == state_->transform) return;
    state_->units = units;
    state_->transform = transform;
    state_->rigid = outer * namer->state_->rigid * units.Unstretched(own);
    state_->version = SvgRenderer::NewVersion();
}

SvgElement::Rigid SvgElement::GetRigidTransform() const {
    const SvgMatrix &whole = GetTotalTransform(), &rigid = state_->rigid;
    return {rigid, rigid == whole ? SvgMatrix() : rigid.Inverse() * whole};
}

SvgUnits SvgElement::UnitsOfChildren(const SvgRenderer&) const {
    SvgUnits units = Units();
    units.patternScale = {1, 1};
    return units;
}

void SvgElement::Render(SvgRenderer& renderer, plat::HDC dc) {
    if (const SvgRenderer::Visit visit(renderer, *this); visit && Update(renderer)) Draw(renderer, dc);
}

SvgElement* SvgElement::GetParentElement() const {
    return Kind() == Svg ? nullptr : Above();
}

std::string_view SvgElement::GetStyleValue(Code code, bool inherit) const {
    for (const SvgElement* at = this; at; at = inherit ? at->GetParentElement() : nullptr)
        if (const auto value = at->state_->style.Value(code)) return *value;
    return code == Code::Fill ? "black" : "";
}

std::string_view SvgElement::GetPaintReference(Code code, bool inherit) const {
    for (const SvgElement* at = this; at; at = inherit ? at->GetParentElement() : nullptr)
        if (const auto id = at->state_->style.Reference(code)) return *id;
    return {};
}

double SvgElement::GetOpacity(Code code, bool inherit) const {
    return std::clamp(svg::ParseFraction(GetStyleValue(code, inherit), 1), 0.0, 1.0);
}

SvgPoint SvgElement::PointAt(Code x, Code y, const SvgUnits& units) const {
    return {units.ToPixels(Attribute(x), SvgDirection::Horizontal),
            units.ToPixels(Attribute(y), SvgDirection::Vertical)};
}

std::string SvgElement::Href() const {
    const std::string href = GetAttributeByCode(XLinkCodeSet, static_cast<int>(Code::Href));
    return href.empty() ? Attribute(Code::Href) : href;
}

SvgElement::DrawnThrough::DrawnThrough(SvgElement& target, SvgElement& use) {
    if (target.drawnThrough_) return;
    for (const SvgElement* at = &use; at; at = at->Above())
        if (at == &target) return;
    target_ = &target;
    target.drawnThrough_ = &use;
}

SvgElement::DrawnThrough::~DrawnThrough() {
    if (target_) target_->drawnThrough_ = nullptr;
}
