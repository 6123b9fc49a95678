#include "engine/flexview/model/flex_sort.h"

#include <algorithm>
#include <memory_resource>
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

// Rows with one key are the parents of one family, which has the number of the first of them.
struct Kinship {
    int ownFamily = none, parentsFamily = none;
};

std::vector<Kinship> FindKinships(const FlexTable& table, const FlexColumn& column) {
    std::vector<Kinship> kinships(static_cast<size_t>(table.RowCount()));
    std::pmr::monotonic_buffer_resource memory;
    std::pmr::unordered_map<std::string_view, int> families(kinships.size(), &memory);
    for (int row = 0; row < table.RowCount(); row++)
        if (const std::string_view key = table.CellAt(row, column).prop.Key(); !key.empty())
            kinships[row].ownFamily = families.emplace(key, row).first->second;
    for (int row = 0; row < table.RowCount(); row++)
        if (const auto found = families.find(table.CellAt(row, column).prop.ParentKey());
            found != families.end())
            kinships[row].parentsFamily = found->second;
    return kinships;
}

// Siblings come in the given order. Of several parents the first that is reached gets the children.
std::vector<int> DepthFirst(std::span<const Kinship> kinships, std::span<const int> siblingOrder) {
    std::vector<int> firstChild(kinships.size(), none), nextSibling(kinships.size(), none);
    int firstRoot = none;
    for (auto row = siblingOrder.rbegin(); row != siblingOrder.rend(); ++row) {
        const int family = kinships[*row].parentsFamily;
        nextSibling[*row] = std::exchange(family == none ? firstRoot : firstChild[family], *row);
    }
    std::vector<int> order, waiting{firstRoot};
    while (!waiting.empty()) {
        const int row = waiting.back();
        waiting.pop_back();
        if (row == none) continue;
        order.push_back(row);
        waiting.push_back(nextSibling[row]);
        if (const int family = kinships[row].ownFamily; family != none)
            waiting.push_back(std::exchange(firstChild[family], none));
    }
    return order;
}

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
    std::vector<int> order = DepthFirst(FindKinships(table, indentColumn), SortedIndices(table, siblings));
    AppendMissing(order, table.RowCount());
    table.Reorder(order);
}
