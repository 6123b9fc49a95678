// The lines of a grid from top to bottom: for each row that shows, those of its tree headers, then its data.
#pragma once

#include "engine/flexview/model/flex_indent_tree.h"

struct FlexLine {
    static constexpr int dataLine = INT32_MAX;

    bool IsData() const { return header == dataLine; }
    auto operator<=>(const FlexLine&) const = default;

    int row = -1;
    int header = dataLine; // among the header columns
};

class FlexLines {
public:
    struct Heights {
        int header = 0, data = 0;
        bool operator==(const Heights&) const = default;
    };

    void Rebuild(const FlexTable& table, const FlexIndentTree& tree, Heights heights);

    const Heights& LineHeights() const { return heights_; }
    int Count() const { return count_; }
    FlexLine At(int index) const { return IsPlain() ? FlexLine{index} : lines_[index].line; }
    int64_t TopOf(int index) const; // of Count(): the total height
    int64_t TotalHeight() const { return TopOf(count_); }

    // These answer Count() when there is no such line.
    int FirstFrom(FlexLine line) const; // that one, or the next that shows
    int FirstOfRow(int row) const { return FirstFrom({row, 0}); }
    int FirstAtOrBelow(int64_t y) const;
    int Covering(int64_t y) const;

    bool Shows(FlexLine line) const;

private:
    struct Entry {
        FlexLine line;
        int64_t top;
    };
    bool IsPlain() const { return lines_.empty(); }
    void Add(FlexLine line);
    const FlexColumn* AddLinesOf(const FlexTable& table, int row);

    Heights heights_;
    int count_ = 0;
    std::vector<Entry> lines_; // none when each row is one data line
    int64_t total_ = 0;
};
