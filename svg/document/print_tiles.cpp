#include "svg/document/print_tiles.h"

#include "svg/geometry/svg_point.h"

using plat::RECT;

namespace {

constexpr int largestArea = 1534 * 1534, largeArea = 1524 * 1524, gatheringSide = 1536;

int64_t AreaOf(const RECT& box) {
    return int64_t(box.Width()) * box.Height();
}

bool BoxesTouch(const RECT& a, const RECT& b) {
    return a.bottom >= b.top && a.top <= b.bottom && a.right >= b.left && a.left <= b.right;
}

void MergeRasterBox(std::vector<RECT>& boxes, RECT box) {
    std::erase_if(boxes, [&box](const RECT& other) {
        if (!BoxesTouch(box, other)) return false;
        box = svg::UniteRects(box, other);
        return true;
    });
    boxes.push_back(box);
}

// Across the longer side.
void AddStrips(std::vector<RECT>& strips, const RECT& box) {
    const bool isTall = box.Height() > box.Width();
    const int step = std::max(1, largestArea / (isTall ? box.Width() : box.Height()));
    for (RECT rest = box; !rest.IsEmpty();) {
        RECT strip = rest;
        if (isTall) {
            rest.top = strip.bottom = std::min(rest.bottom, rest.top + step);
        } else {
            rest.left = strip.right = std::min(rest.right, rest.left + step);
        }
        strips.push_back(strip);
    }
}

} // namespace

std::vector<RECT> BuildPrintTiles(const std::vector<RECT>& rasterList) {
    std::vector<RECT> merged, strips, tiles;
    for (const RECT& box : rasterList) MergeRasterBox(merged, box);
    for (const RECT& box : merged) AddStrips(strips, box);
    while (!strips.empty()) {
        RECT tile = strips.front();
        RECT room = tile;
        if (AreaOf(tile) < largeArea)
            room =
                svg::UniteRects(tile, RECT{0, 0, gatheringSide, gatheringSide}.MovedBy(tile.left, tile.top));
        std::erase_if(strips, [&](const RECT& strip) {
            if (svg::IntersectRects(strip, room) != strip) return false;
            tile = svg::UniteRects(tile, strip);
            return true;
        });
        tiles.push_back(tile);
    }
    return tiles;
}
