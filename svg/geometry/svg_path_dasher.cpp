#include "svg/geometry/svg_path_dasher.h"

#include <numeric>
#include <utility>

namespace {

constexpr double shortestStart = 1; // of a dash, before a corner

} // namespace

std::optional<SvgPath> SvgPathDasher::Run(const SvgPath& source, const std::vector<double>& lengths,
                                          double offset, const Pen& pen) {
    const double sum = std::accumulate(lengths.begin(), lengths.end(), 0.0);
    if (!(sum >= 1) || !std::isfinite(sum) || std::ranges::min(lengths) < 0) return {};
    offset = std::isfinite(offset) ? std::fmod(offset, sum) : 0;
    SvgPathDasher dasher(lengths, offset < 0 ? offset + sum : offset, pen);
    source.Replay(dasher);
    if (dasher.cutsLeft_ <= 0) return {};
    return std::move(dasher.output_);
}

SvgPathDasher::SvgPathDasher(const std::vector<double>& lengths, double offset, const Pen& pen)
    : lengths_(lengths), pen_(pen), run_(offset) {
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

// Between two points that are nearly one the pen would turn anywhere. So a corner does not count where a dash
// has just begun, and is its end where it would end just behind.
void SvgPathDasher::Segment(SvgPoint from, SvgPoint to) {
    const SvgPoint way = to - from;
    const double length = way.Length();
    if (!(length > 0)) return;
    const SvgPoint pixel = way * (1 / std::max(std::abs(way.x), std::abs(way.y)));
    const auto at = [&](double passed) { return from + way * (passed / length); };
    double done = 0;
    for (; lengths_[index_] - run_ <= length - done && cutsLeft_ > 0; --cutsLeft_) {
        const double entry = lengths_[index_], before = std::exchange(run_, 0);
        done += entry - before;
        if (!IsInDash()) {
            output_.MoveTo(at(done));
        } else if (entry < pen_.shortest) {
            if (entry > 0 || pen_.showsDots) output_.AddLine(at(done - entry) + pixel * pen_.shortest);
        } else if (before <= shortestStart || done > 0.5) {
            output_.AddLine(at(done));
        }
        index_ = (index_ + 1) % lengths_.size();
    }
    run_ += length - done;
    if (IsInDash() && run_ > shortestStart) output_.AddLine(to);
}
