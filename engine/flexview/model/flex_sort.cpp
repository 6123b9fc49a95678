#include "engine/flexview/model/flex_sort.h"

#include <algorithm>
#include <numeric>
#include <unordered_map>

namespace {

constexpr int none = -1;

std::vector<int> SortedIndices(const FlexTable& table, const FlexSortKey& key) {
    std::vector<int> order(static_cast<size_t>(table.RowCount()));
    std::iota(order.begin(), order.end(), 0);
    if (!key.column || !FlexCellProp::Keeps(key.column->kind, key.property)) return order;
    std::vector<OzrData> values;
    values.reserve(order.size());
    for (const int row : order) values.push_back(table.CellAt(row, *key.column).prop.GetValue(key.property));
    // A merge stays within its range whatever the comparisons answer.
    const auto wanted = key.isDescending ? OzrData::Order::Greater : OzrData::Order::Less;
    std::ranges::stable_sort(
        order, [&](int left, int right) { return values[left].Compare(values[right]) == wanted; });
    return order;
}

// The rows as lists of siblings, each in the given order.
class Families {
public:
    Families(const FlexTable& table, const FlexColumn& column, std::span<const int> order)
        : table_(table), column_(column), nextSibling_(order.size(), none) {
        firstChild_.reserve(order.size());
        for (const int row : order)
            if (!PropOf(row).Key().empty()) firstChild_.emplace(PropOf(row).Key(), none);
        for (auto row = order.rbegin(); row != order.rend(); ++row) {
            const auto parent = firstChild_.find(PropOf(*row).ParentKey());
            nextSibling_[*row] =
                std::exchange(parent == firstChild_.end() ? firstRoot_ : parent->second, *row);
        }
    }

    // Of several rows with one key the first gets the children.
    std::vector<int> WalkDepthFirst() {
        std::vector<int> order, waiting{firstRoot_};
        while (!waiting.empty()) {
            const int row = waiting.back();
            waiting.pop_back();
            if (row == none) continue;
            order.push_back(row);
            waiting.push_back(nextSibling_[row]);
            const auto children = firstChild_.find(PropOf(row).Key());
            if (children != firstChild_.end()) waiting.push_back(std::exchange(children->second, none));
        }
        return order;
    }

private:
    const FlexCellProp& PropOf(int row) const { return table_.CellAt(row, column_).prop; }

    const FlexTable& table_;
    const FlexColumn& column_;
    std::unordered_map<std::string_view, int> firstChild_; // by the parent's key
    std::vector<int> nextSibling_;
    int firstRoot_ = none;
};

void AppendMissing(std::vector<int>& order, int count) {
    std::vector<bool> isPlaced(static_cast<size_t>(count));
    for (const int row : order) isPlaced[row] = true;
    for (int row = 0; row < count; row++)
        if (!isPlaced[row]) order.push_back(row);
}

} // namespace

void SortRows(FlexTable& table, const FlexSortKey& key) {
    table.Reorder(SortedIndices(table, key));
}

void SortRowsAsTree(FlexTable& table, const FlexColumn& indentColumn, const FlexSortKey& siblings) {
    std::vector<int> order = Families(table, indentColumn, SortedIndices(table, siblings)).WalkDepthFirst();
    AppendMissing(order, table.RowCount());
    table.Reorder(order);
}
