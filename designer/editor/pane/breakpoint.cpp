#include "designer/editor/pane/breakpoint.h"

#include "designer/editor/documents/generic_file_doc.h"

#include <algorithm>
#include <utility>

void IBreakpoint::SetServed(std::string key, IBreakpointLink& link, std::vector<RANGE> sent) {
    key_ = std::move(key);
    link_ = &link;
    ranges_ = std::move(sent);
}

void IBreakpoint::Unserve() {
    key_.clear();
    link_ = nullptr;
}

void IBreakpoint::HandOver(IBreakpoint& other) {
    other.key_ = std::exchange(key_, {});
    other.link_ = std::exchange(link_, nullptr);
    other.ranges_ = std::exchange(ranges_, {});
}

void IBreakpoint::AddBreakpoint(int start, int end) {
    if (!IsHeard()) return;
    link_->AddBreakpoint(key_, {start, end});
    ranges_.push_back({start, end});
}

void IBreakpoint::RemoveBreakpoint(int start, int end) {
    if (!IsHeard()) return;
    link_->RemoveBreakpoint(key_, {start, end});
    const auto found = std::ranges::find(ranges_, RANGE{start, end});
    if (found != ranges_.end()) ranges_.erase(found);
}

void IBreakpoint::RemoveAllBreakpoints() {
    for (const RANGE& range : std::vector(ranges_)) RemoveBreakpoint(range.start, range.end);
}

void IBreakpoint::ShowBreakpointMarks(CGenericFileDoc& document) const {
    for (const RANGE& range : ranges_)
        document.MarkLine(LineMark::Breakpoint(range.start, document.CountsUtf16()));
}

std::string BreakpointText(const std::vector<MarkedRange>& ranges) {
    std::string text;
    for (const MarkedRange& range : ranges)
        text += (text.empty() ? "" : " ") + std::to_string(range.start) + ',' + std::to_string(range.end);
    return text;
}
