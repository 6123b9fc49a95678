#pragma once

#include "svg/shapes/svg_paint_server.h"

class SvgPattern : public SvgPaintServer {
public:
    bool CanPaint(SvgShapePart part) const override { return part == SvgShapePart::Fill; }
    void Paint(SvgRenderer& renderer, const Job& job) override;

private:
    struct Grid {
        plat::POINT start;
        plat::SIZE tile;
    };

    SvgUnits UnitsOfChildren(const SvgRenderer& renderer) const override;
    bool HasSimpleContent(SvgRenderer& renderer);
    void DrawTile(SvgRenderer& renderer, plat::HDC dc, plat::POINT place);
    void DrawTiles(SvgRenderer& renderer, const SvgPixelBuffer& target, const plat::RECT& area,
                   const Grid& grid);
    void CopyTiles(SvgRenderer& renderer, const SvgPixelBuffer& target, const plat::RECT& area,
                   const Grid& grid);
};
