#include "platform/base/system/clock.h"
#include "svg/tree/svg_element.h"

#include <atomic>

void SvgRenderer::Restart(SvgElement& root, SvgPoint resolution) {
    root_ = &root;
    resolution_ = resolution;
    version_ = NewVersion();
    elements_.clear();
}

void SvgRenderer::AddElement(SvgElement& element) {
    elements_.try_emplace(element.Attribute(SvgAttributeCode::Id), &element);
}

SvgElement* SvgRenderer::FindReferencedElement(std::string_view id) const {
    if (id.empty()) return nullptr;
    const auto found = elements_.find(std::string(id));
    return found == elements_.end() ? nullptr : found->second.get();
}

uint64_t SvgRenderer::NewVersion() {
    static std::atomic<uint64_t> last;
    return ++last;
}

bool SvgRenderer::Pass::TakeCopy() {
    const double now = plat::ThreadTime();
    if (lastCopy > 0) secondsLeft -= now - lastCopy;
    lastCopy = now;
    isLate = isLate || secondsLeft <= 0;
    return !isLate && copiesLeft-- > 0;
}

void SvgRenderer::Pass::EndCopies() {
    if (lastCopy > 0) secondsLeft -= plat::ThreadTime() - std::exchange(lastCopy, 0);
}

SvgRenderer::Visit::Visit(SvgRenderer& renderer, const SvgElement& element) : pass_(renderer.pass) {
    if (pass_.open.size() >= deepestLevel || std::ranges::count(pass_.open, &element)) return;
    if (pass_.openCopies > 0 && !pass_.TakeCopy()) return;
    isOpen_ = true;
    isCopy_ = element.Kind() == SvgElementKind::Use || element.Kind() == SvgElementKind::Pattern;
    if (pass_.openCopies == 0 && !isCopy_) pass_.EndCopies();
    pass_.open.push_back(&element);
    pass_.openCopies += isCopy_;
}

SvgRenderer::Visit::~Visit() {
    if (!isOpen_) return;
    pass_.open.pop_back();
    pass_.openCopies -= isCopy_;
}
