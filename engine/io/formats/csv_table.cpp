#include "engine/io/formats/csv_table.h"

#include "engine/text/ignore_case.h"
#include "platform/base/text/number_text.h"

#include <algorithm>
#include <numeric>

bool CsvRow::SetCell(int index, std::string_view text) {
    if (!Has(index)) return false;
    cells.Set(index, text);
    return true;
}

void CsvRow::InsertCell(int index) {
    cells.Insert(Has(index) ? index : cells.size());
}

bool CsvRow::EraseCell(int index) {
    if (!Has(index)) return false;
    cells.Erase(index);
    return true;
}

std::optional<std::string_view> CsvTable::GetCellText(int row, int column) const {
    if (row < 0 || row >= CountRows() || !HasColumn(column)) return std::nullopt;
    return rows[row].GetCell(column);
}

std::string CsvTable::GetColumnName(int index) const {
    return index >= 0 && static_cast<size_t>(index) < columnNames.size() ? columnNames[index] : std::string();
}

void CsvTable::SetColumnName(int index, std::string name) {
    if (columnNames.size() <= static_cast<size_t>(index)) columnNames.resize(index + 1);
    columnNames[index] = std::move(name);
}

int CsvTable::FindColumn(std::string_view name) const {
    const auto found =
        std::ranges::find_if(columnNames, [&](const auto& each) { return EqualsIgnoreCase(each, name); });
    return found == columnNames.end() ? -1 : static_cast<int>(found - columnNames.begin());
}

void CsvTable::InsertColumn(int index) {
    for (CsvRow& row : rows) row.InsertCell(index);
    if (index >= 0 && static_cast<size_t>(index) < columnNames.size())
        columnNames.emplace(columnNames.begin() + index);
    columnCount++;
}

bool CsvTable::DeleteColumn(int index) {
    if (columnCount == 0) return false;
    if (!std::ranges::all_of(rows, [&](const CsvRow& row) { return row.GetCell(index).has_value(); }))
        return false;
    for (CsvRow& row : rows) row.EraseCell(index);
    if (index >= 0 && static_cast<size_t>(index) < columnNames.size())
        columnNames.erase(columnNames.begin() + index);
    columnCount--;
    return true;
}

void CsvTable::InsertRow(int index) {
    const auto before = FindRow(index) ? rows.begin() + index : rows.end();
    rows.emplace(before)->cells.Resize(columnCount);
}

bool CsvTable::DeleteRow(int index) {
    if (!FindRow(index)) return false;
    rows.erase(rows.begin() + index);
    return true;
}

void CsvTable::TruncateRows(int count) {
    if (count < CountRows()) rows.resize(count);
}

void CsvTable::Clear() {
    rows.clear();
    columnNames.clear();
    columnCount = 0;
}

CsvReadResult CsvTable::Read(CsvTokenizer tokens, std::span<const CsvCondition> conditions,
                             size_t namedColumns) {
    size_t columns = 0;
    CsvCells cells; // the table gets copies without room to grow
    for (int number = 1;;) {
        cells.Clear();
        const CsvLine line = ReadCsvRow(tokens, cells);
        if (line == CsvLine::End) break;
        const int fields = static_cast<int>(cells.size());
        if (line == CsvLine::Wrong) return {CsvError::WrongForm, number, fields + 1};
        if (columns == 0) {
            columns = cells.size();
            if (namedColumns != 0 && namedColumns != columns) return {CsvError::OtherColumnCount};
        }
        if (!CsvRowMatches(conditions, cells)) continue;
        if (cells.size() > columns) return {CsvError::TooManyFields, number};
        cells.Resize(columns);
        rows.push_back({cells});
        number++;
    }
    columnCount = static_cast<int>(columns);
    return {};
}

namespace {

// The cells that a sort compares, read once.
class SortValues {
public:
    SortValues(const std::deque<CsvRow>& rows, std::span<const CsvSortKey> keys) : keys_(keys) {
        values_.reserve(rows.size() * keys.size());
        for (const CsvRow& row : rows)
            for (const CsvSortKey& key : keys) {
                const std::optional<std::string_view> cell = row.GetCell(key.column);
                Value& value = values_.emplace_back();
                if (!cell) continue;
                if (key.isNumeric)
                    value.number = plat::ParseDouble(*cell);
                else
                    value.text = *cell;
            }
    }

    bool IsBefore(size_t left, size_t right) const {
        const Value* a = &values_[left * keys_.size()];
        const Value* b = &values_[right * keys_.size()];
        for (const CsvSortKey& key : keys_) {
            const int order =
                key.isNumeric ? (a->number > b->number) - (a->number < b->number) : a->text.compare(b->text);
            if (order != 0) return (order < 0) != key.isDescending;
            a++, b++;
        }
        return false;
    }

private:
    struct Value {
        double number = 0;
        std::string_view text;
    };
    std::span<const CsvSortKey> keys_;
    std::vector<Value> values_;
};

} // namespace

void CsvTable::Sort(std::span<const CsvSortKey> keys) {
    const SortValues values(rows, keys);
    std::vector<size_t> order(rows.size());
    std::iota(order.begin(), order.end(), size_t(0));
    std::ranges::stable_sort(order, [&](size_t a, size_t b) { return values.IsBefore(a, b); });
    std::deque<CsvRow> sorted;
    for (const size_t from : order) sorted.push_back(std::move(rows[from]));
    rows = std::move(sorted);
}
