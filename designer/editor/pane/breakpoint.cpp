#include "designer/editor/pane/breakpoint.h"

#include "designer/editor/documents/generic_file_doc.h"

#include <algorithm>
#include <utility>

void IBreakpoint::SetServed(std::string key, IBreakpointLink& link, std::vector<RANGE> sent) {
    // The editor no longer shows what this copy came without, so the earlier ones must not stop there either.
    for (const RANGE& range : std::vector(ranges_))
        if (!std::ranges::count(sent, range)) RemoveBreakpoint(range.start, range.end);
    keys_.push_back(std::move(key));
    link_ = &link;
    ranges_ = std::move(sent);
}

void IBreakpoint::Unserve() {
    keys_.clear();
    link_ = nullptr;
}

void IBreakpoint::HandOver(IBreakpoint& other) {
    other.keys_ = std::exchange(keys_, {});
    other.link_ = std::exchange(link_, nullptr);
    other.ranges_ = std::exchange(ranges_, {});
}

void IBreakpoint::AddBreakpoint(int start, int end) {
    if (!IsHeard()) return;
    for (const std::string& key : keys_) link_->AddBreakpoint(key, {start, end});
    ranges_.push_back({start, end});
}

void IBreakpoint::RemoveBreakpoint(int start, int end) {
    if (!IsHeard()) return;
    for (const std::string& key : keys_) link_->RemoveBreakpoint(key, {start, end});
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
