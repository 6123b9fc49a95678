#pragma once

#include "svg/geometry/svg_path.h"

// Turns a path into straight segments.
class SvgPathFlattener : public SvgPathSink {
public:
    explicit SvgPathFlattener(int stepsOfCurve) : steps_(stepsOfCurve) {}

    void MoveTo(SvgPoint p) override { start_ = current_ = p; }
    void LineTo(SvgPoint p) override;
    void QuadTo(SvgPoint control, SvgPoint end) override;
    void CurveTo(SvgPoint first, SvgPoint second, SvgPoint end) override;
    void Close() override { LineTo(start_); }

protected:
    virtual void Segment(SvgPoint from, SvgPoint to) = 0;

private:
    int steps_;
    SvgPoint start_, current_;
};
