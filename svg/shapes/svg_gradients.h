#pragma once

#include "svg/shapes/svg_paint_server.h"

#include <functional>

class SvgGradient : public SvgPaintServer {
public:
    void Paint(SvgRenderer& renderer, const Job& job) override;

protected:
    struct Stop {
        double offset;
        SvgColor color;
        double opacity;
    };

    using RowTaker = std::function<void(int y, std::span<const double> positions)>;

    // Where the gradient lies: the shape's box, and what leads there from a pixel of the drawing.
    struct Ground {
        SvgBox box;
        SvgMatrix fromPixels;

        SvgPoint At(int x, int y) const {
            return fromPixels.TransformPoint({double(x), y + 1.0}) + fromPixels.translation;
        }
    };

    // The places along the gradient of a row of pixels, each from 0 to 1 between its ends.
    static constexpr double behindEnd = 2;
    virtual void GetPositions(const Ground& ground, const plat::RECT& area, const std::vector<Stop>& stops,
                              const RowTaker& takeRow) const = 0;

    // A percentage or a plain number up to 1 counts within the box, all else in pixels from the corner.
    double Resolve(Code code, const char* ifAbsent, SvgDirection direction, double start, double size) const;
    SvgPoint ResolvePoint(Code x, Code y, const char* xIfAbsent, const char* yIfAbsent,
                          const SvgBox& box) const;
    SvgMatrix GradientTransform() const { return Units().ParseTransform(Attribute(Code::GradientTransform)); }

private:
    static bool IsInPixels(std::string_view place);
    Ground GroundOf(const SvgShape& shape) const;
    std::vector<Stop> ReadStops(SvgRenderer& renderer);
    static Stop StopAt(const std::vector<Stop>& stops, double position);
};

class SvgLinearGradient : public SvgGradient {
    void GetPositions(const Ground& ground, const plat::RECT& area, const std::vector<Stop>& stops,
                      const RowTaker& takeRow) const override;
};

class SvgRadialGradient : public SvgGradient {
    void GetPositions(const Ground& ground, const plat::RECT& area, const std::vector<Stop>& stops,
                      const RowTaker& takeRow) const override;
};
