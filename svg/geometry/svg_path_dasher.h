#pragma once

#include "svg/geometry/svg_path_flattener.h"

// Cuts a path into dashes.
class SvgPathDasher : private SvgPathFlattener {
public:
    // What the pen shows of a dash.
    struct Pen {
        double shortest = 1;   // a shorter one is drawn so long, in pixels across or down
        bool showsDots = true; // dashes of 0: it has round or square ends
    };

    // Dashes and gaps take turns in `lengths`. No value: the pattern is none, and the line stays whole.
    static std::optional<SvgPath> Run(const SvgPath& source, const std::vector<double>& lengths,
                                      double offset, const Pen& pen);

private:
    SvgPathDasher(const std::vector<double>& lengths, double offset, const Pen& pen);

    void MoveTo(SvgPoint p) override;
    void Close() override;
    void Segment(SvgPoint from, SvgPoint to) override;
    bool IsInDash() const { return index_ % 2 == 0; }

    const std::vector<double>& lengths_;
    Pen pen_;
    size_t index_ = 0;
    double run_ = 0; // what is used of the present length
    int cutsLeft_ = 200'000;
    SvgPath output_;
};
