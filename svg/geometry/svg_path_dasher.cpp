#include "svg/geometry/svg_path_dasher.h"

#include <numeric>

std::optional<SvgPath> SvgPathDasher::Run(const SvgPath& source, const std::vector<double>& lengths,
                                          double offset) {
    const double sum = std::accumulate(lengths.begin(), lengths.end(), 0.0);
    if (!(sum >= 1) || !std::isfinite(sum) || std::ranges::min(lengths) < 0) return {};
    offset = std::isfinite(offset) ? std::fmod(offset, sum) : 0;
    SvgPathDasher dasher(lengths, offset < 0 ? offset + sum : offset);
    source.Replay(dasher);
    if (dasher.cutsLeft_ <= 0) return {};
    return std::move(dasher.output_);
}

SvgPathDasher::SvgPathDasher(const std::vector<double>& lengths, double offset)
    : lengths_(lengths), run_(offset) {
    while (index_ + 1 < lengths_.size() && lengths_[index_] < run_) run_ -= lengths_[index_++];
}

void SvgPathDasher::MoveTo(SvgPoint p) {
    output_.MoveTo(p);
    SvgPathFlattener::MoveTo(p);
}

void SvgPathDasher::Close() {
    SvgPathFlattener::Close();
    index_ = 0;
    run_ = 0;
}

void SvgPathDasher::Segment(SvgPoint from, SvgPoint to) {
    const double length = (to - from).Length();
    if (!(length >= 0.0001)) return;
    const SvgPoint dot = (to - from) * (0.1 / length); // a dash without a length has ends, too
    double done = 0;
    for (; lengths_[index_] - run_ <= length - done && cutsLeft_ > 0; --cutsLeft_) {
        done += lengths_[index_] - run_;
        const SvgPoint cut = from + (to - from) * (done / length);
        IsInDash() ? output_.LineToUnchecked(lengths_[index_] > 0.1 ? cut : cut + dot) : output_.MoveTo(cut);
        index_ = (index_ + 1) % lengths_.size();
        run_ = 0;
    }
    run_ += length - done;
    if (IsInDash()) output_.LineTo(to);
}
