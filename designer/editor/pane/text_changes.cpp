#include "designer/editor/pane/text_changes.h"

#include "designer/editor/aids/words.h"

#include <algorithm>
#include <cstdint>
#include <span>

namespace {

using Lines = std::span<const std::string_view>; // with their ends

// Beyond this many pairs of lines, a region counts as changed as a whole.
constexpr size_t mostPairs = size_t{1} << 22;

std::vector<std::string_view> SplitLines(std::string_view text) {
    std::vector<std::string_view> lines;
    while (!text.empty()) {
        const size_t length = std::min(text.find('\n'), text.size() - 1) + 1;
        lines.push_back(text.substr(0, length));
        text.remove_prefix(length);
    }
    return lines;
}

// How many lines the rests of two texts have in common, for each pair of rests.
class CommonLines {
public:
    CommonLines(Lines before, Lines after) : width_(after.size() + 1), counts_((before.size() + 1) * width_) {
        for (size_t i = before.size(); i-- > 0;)
            for (size_t j = after.size(); j-- > 0;)
                counts_[i * width_ + j] = before[i] == after[j]
                                              ? 1 + Behind(i + 1, j + 1)
                                              : std::max(Behind(i + 1, j), Behind(i, j + 1));
    }

    uint32_t Behind(size_t i, size_t j) const { return counts_[i * width_ + j]; }

private:
    size_t width_;
    std::vector<uint32_t> counts_;
};

class Changes {
public:
    explicit Changes(size_t place) : place_(place) {}

    void Skip(std::string_view line) { place_ += line.size(); }

    void Replace(Lines before, Lines after) {
        for (size_t i = 0; i < std::max(before.size(), after.size()); ++i)
            ReplaceLine(i < before.size() ? before[i] : "", i < after.size() ? after[i] : "");
    }

    // The last first, since each edit counts in the text as the ones before have left it.
    TextEdits InOrder() && {
        std::ranges::reverse(edits_);
        return std::move(edits_);
    }

private:
    void ReplaceLine(std::string_view before, std::string_view after) {
        const auto [head, tail] = CommonEnds(before, after);
        edits_.push_back({{place_ + head, place_ + before.size() - tail},
                          std::string(after.substr(head, after.size() - tail - head))});
        Skip(before);
    }

    TextEdits edits_;
    size_t place_; // in the old text
};

} // namespace

std::pair<size_t, size_t> CommonEnds(std::string_view a, std::string_view b) {
    size_t head = static_cast<size_t>(std::ranges::mismatch(a, b).in1 - a.begin());
    while (head > 0 && head < a.size() && IsInsideCharacter(a[head])) --head;
    a.remove_prefix(head);
    b.remove_prefix(head);
    size_t tail =
        static_cast<size_t>(std::mismatch(a.rbegin(), a.rend(), b.rbegin(), b.rend()).first - a.rbegin());
    while (tail > 0 && IsInsideCharacter(a[a.size() - tail])) --tail;
    return {head, tail};
}

TextEdits ChangesBetween(std::string_view before, std::string_view after) {
    const std::vector<std::string_view> allOld = SplitLines(before), allNew = SplitLines(after);
    Lines old = allOld, now = allNew;
    size_t start = 0;
    while (!old.empty() && !now.empty() && old.front() == now.front()) {
        start += old.front().size();
        old = old.subspan(1);
        now = now.subspan(1);
    }
    while (!old.empty() && !now.empty() && old.back() == now.back()) {
        old = old.first(old.size() - 1);
        now = now.first(now.size() - 1);
    }
    Changes changes(start);
    if (old.size() * now.size() > mostPairs) {
        changes.Replace(old, now);
        return std::move(changes).InOrder();
    }
    const CommonLines common(old, now);
    for (size_t i = 0, j = 0; i < old.size() || j < now.size();) {
        const size_t firstOld = i, firstNew = j;
        while (i < old.size() && j < now.size() && old[i] != now[j])
            ++(common.Behind(i + 1, j) >= common.Behind(i, j + 1) ? i : j);
        if (i == old.size() || j == now.size()) i = old.size(), j = now.size();
        changes.Replace(old.subspan(firstOld, i - firstOld), now.subspan(firstNew, j - firstNew));
        for (; i < old.size() && j < now.size() && old[i] == now[j]; ++i, ++j) changes.Skip(old[i]);
    }
    return std::move(changes).InOrder();
}
