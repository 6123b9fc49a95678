#include "designer/editor/pane/markers.h"

#include "engine/text/text_offsets.h"

#include <algorithm>

namespace {

int MaskOf(Marker marker) {
    return 1 << static_cast<int>(marker);
}

// Answers whether the line has the marker now. Joining lines can have put several on it.
bool Toggle(SciView& pane, int line, Marker marker) {
    const auto isMarked = [&] { return pane.Send(Sci::SCI_MARKERGET, line) & MaskOf(marker); };
    const bool adds = !isMarked();
    if (adds) pane.MarkerAdd(line, marker);
    while (!adds && isMarked()) pane.Send(Sci::SCI_MARKERDELETE, line, static_cast<int>(marker));
    return adds;
}

std::vector<MarkedRange> RangesOf(const SciView& pane, const std::vector<int>& lines, bool countsUtf16) {
    if (lines.empty()) return {};
    const TextOffsets offsets = TextOffsets::OfUtf8(pane.Text());
    const auto count = [&](int position) {
        const TextPlace place = offsets.AtUtf8(static_cast<size_t>(position));
        return static_cast<int>(countsUtf16 ? place.wide : place.narrow);
    };
    std::vector<MarkedRange> ranges;
    for (const int line : lines)
        ranges.push_back({count(pane.LineStart(line)), count(pane.LineRange(line).end)});
    return ranges;
}

int PositionOf(const SciView& pane, const LineMark& mark) {
    if (!mark.byCharacter) return pane.LineStart(std::clamp(mark.position, 1, pane.GetLineCount()) - 1);
    const std::string_view text = pane.Text();
    size_t at = static_cast<size_t>(std::abs(long{mark.position}));
    if (!mark.countsUtf8) {
        const TextOffsets offsets = TextOffsets::OfUtf8(text);
        at = (mark.position < 0 ? offsets.AtWide(at) : offsets.AtNarrow(at)).utf8;
    }
    if (mark.skipsLineEnds) at = text.find_first_not_of("\r\n", at);
    return static_cast<int>(std::min(at, text.size()));
}

} // namespace

std::vector<int> MarkedLines(const SciView& pane, Marker marker) {
    std::vector<int> lines;
    for (int line = -1; (line = pane.Send(Sci::SCI_MARKERNEXT, line + 1, MaskOf(marker))) >= 0;)
        lines.push_back(line);
    return lines;
}

bool HasMarkedLine(const SciView& pane, Marker marker) {
    return pane.Send(Sci::SCI_MARKERNEXT, 0, MaskOf(marker)) >= 0;
}

void MarkLine(SciView& pane, const LineMark& mark) {
    if (mark.clearsOthers) pane.MarkerDeleteAll(mark.marker);
    if (!mark.byCharacter && mark.position == 0) return; // lines count from 1: this is none
    const int position = PositionOf(pane, mark), line = pane.LineFromPosition(position);
    if (mark.goesThere) {
        pane.Send(Sci::SCI_ENSUREVISIBLEENFORCEPOLICY, line);
        pane.Send(Sci::SCI_SETXOFFSET, 0); // else a long line from before keeps the beginnings out of sight
        pane.Select(position, position);
    }
    pane.MarkerAdd(line, mark.marker);
}

std::vector<MarkedRange> GetMarkerRanges(const SciView& pane, Marker marker, bool countsUtf16) {
    return RangesOf(pane, MarkedLines(pane, marker), countsUtf16);
}

void ToggleBreakpoint(SciView& pane, IBreakpoint& host, bool countsUtf16) {
    const int line = pane.GetCurrentLine();
    const MarkedRange range = RangesOf(pane, {line}, countsUtf16).front();
    if (Toggle(pane, line, Marker::Breakpoint))
        host.AddBreakpoint(range.start, range.end);
    else
        host.RemoveBreakpoint(range.start, range.end);
}

void ClearAllBreakpoints(SciView& pane, IBreakpoint& host, bool countsUtf16) {
    for (const MarkedRange& range : GetMarkerRanges(pane, Marker::Breakpoint, countsUtf16))
        host.RemoveBreakpoint(range.start, range.end);
    pane.MarkerDeleteAll(Marker::Breakpoint);
}

void ToggleBookmark(SciView& pane) {
    Toggle(pane, pane.GetCurrentLine(), Marker::Bookmark);
}

void GoToBookmark(SciView& pane, bool isNext) {
    const unsigned message = isNext ? Sci::SCI_MARKERNEXT : Sci::SCI_MARKERPREVIOUS;
    const int here = pane.GetCurrentLine(), mask = MaskOf(Marker::Bookmark);
    int line = pane.Send(message, here + (isNext ? 1 : -1), mask);
    if (line < 0) line = pane.Send(message, isNext ? 0 : pane.GetLineCount() - 1, mask);
    if (line >= 0 && line != here) pane.GotoLine(line);
}
