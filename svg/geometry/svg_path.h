#pragma once

#include "svg/geometry/svg_matrix.h"

#include <vector>

// What a path is played into.
class SvgPathSink {
public:
    virtual ~SvgPathSink() = default;
    virtual void MoveTo(SvgPoint p) = 0;
    virtual void LineTo(SvgPoint p) = 0;
    virtual void QuadTo(SvgPoint control, SvgPoint end) = 0;
    virtual void CurveTo(SvgPoint first, SvgPoint second, SvgPoint end) = 0;
    virtual void Close() = 0;
};

// The outline of a shape. Points pass the linear part of its matrix as they come, so that what is left out as
// too small is too small as drawn.
class SvgPath {
public:
    SvgPath() = default;
    explicit SvgPath(const SvgMatrix& matrix) : matrix_(matrix) {}

    // What stays in the pixel where it begins is left out, unless a line is added as it stands.
    void MoveTo(SvgPoint p);
    void LineTo(SvgPoint p);
    void AddLine(SvgPoint p);
    void QuadTo(SvgPoint control, SvgPoint end);
    void CurveTo(SvgPoint first, SvgPoint second, SvgPoint end);
    void ArcTo(SvgPoint radii, SvgPoint end, double degrees, bool isLarge, bool sweeps);
    void Close();

    void AddRectangle(const SvgBox& box);
    void AddEllipse(SvgPoint centre, SvgPoint radii);
    void Append(const SvgPath& other); // as it stands

    bool IsEmpty() const { return steps_.empty(); }
    SvgBox GetBounds() const; // of all points, the curves' control points too
    void Replay(SvgPathSink& sink) const;

private:
    enum class Step : uint8_t { Move, Line, Quad, Curve, Close };

    plat::POINT PixelOf(SvgPoint p) const { return svg::Round(matrix_.TransformPoint(p)); }
    void Add(Step step, std::initializer_list<SvgPoint> points, bool alsoHere = false);
    void AddArcPoints(SvgPoint centre, SvgPoint radii, const SvgMatrix& turn, double from, double span);

    SvgMatrix matrix_;
    std::vector<Step> steps_;
    std::vector<SvgPoint> points_;
    SvgPoint start_, current_; // before the matrix
    plat::POINT lastPixel_;
};
