#pragma once

#include "svg/geometry/svg_path.h"

// Turns a path into straight segments. Those of a curve lie at most a tenth of a pixel beside it.
class SvgPathFlattener : public SvgPathSink {
public:
    void MoveTo(SvgPoint p) override { start_ = current_ = p; }
    void LineTo(SvgPoint p) override;
    void QuadTo(SvgPoint control, SvgPoint end) override;
    void CurveTo(SvgPoint first, SvgPoint second, SvgPoint end) override;
    void Close() override { LineTo(start_); }

protected:
    virtual void Segment(SvgPoint from, SvgPoint to) = 0;

private:
    SvgPoint start_, current_;
};
