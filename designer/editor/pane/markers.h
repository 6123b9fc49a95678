// Breakpoints, bookmarks and the arrow, and positions as the engine counts them.
#pragma once

#include "designer/editor/pane/breakpoint.h"
#include "designer/editor/pane/sci_view.h"

std::vector<int> MarkedLines(const SciView& pane, Marker marker);
bool HasMarkedLine(const SciView& pane, Marker marker);
void MarkLine(SciView& pane, const LineMark& mark);
std::vector<MarkedRange> GetMarkerRanges(const SciView& pane, Marker marker, bool countsUtf16);

void ToggleBreakpoint(SciView& pane, IBreakpoint& host, bool countsUtf16);
void ClearAllBreakpoints(SciView& pane, IBreakpoint& host, bool countsUtf16);

void ToggleBookmark(SciView& pane);
void GoToBookmark(SciView& pane, bool isNext);
