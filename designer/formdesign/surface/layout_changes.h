// What moving, sizing and lining up mean for X, Y, Width and Height.
#pragma once

#include "designer/formdesign/surface/surface_map.h"
#include "designer/script/text/ozr_doc_manager.h"

using PropertyChanges = std::vector<PropertyChange>;

// Only what differs is written. One rectangle for each item.
PropertyChanges ChangesForRects(const SurfaceItems& items, const std::vector<QRect>& rects);
PropertyChanges ChangesForNudge(const SurfaceItems& items, QPoint distance, bool resizes);

struct LayoutRequest {
    SurfaceItems items;
    SnapGrid grid;
    bool takesSmallest = false;
};

struct LayoutCommand {
    std::string_view name;
    size_t leastCount; // of selected objects
    PropertyChanges (*changes)(const LayoutRequest&);
};

const LayoutCommand* FindLayoutCommand(std::string_view name);
