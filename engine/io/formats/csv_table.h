// A table of texts that comes from CSV text and goes back into it.
#pragma once

#include "engine/io/formats/csv_arguments.h"

#include <deque>

// The numbers are those of the messages that scripts see.
enum class CsvError : int {
    None = 0,
    WrongForm = 1,
    CannotWrite = 2,
    CannotDeleteColumn = 4,
    CannotDeleteRow = 6,
    NoReader = 8,
    NoReadLine = 9,
    TooManyFields = 10,
    NoWriter = 11,
    NoWriteString = 12,
    WrongRow = 13,
    WrongColumn = 14,
    NotADocument = 15,
    OtherColumnCount = 16,
    NotAnArray = 17,
};

struct CsvReadResult {
    CsvError error = CsvError::None;
    int row = 0, field = 0; // from 1; only rows that were stored count
};

class CsvRow {
public:
    // Lent until the row changes.
    std::optional<std::string_view> GetCell(int index) const {
        return Has(index) ? std::optional(cells[index]) : std::nullopt;
    }
    bool SetCell(int index, std::string_view text);
    void InsertCell(int index); // an empty one; at the end unless there is a cell at the index
    bool EraseCell(int index);

    CsvCells cells; // not always as many as the table has columns

private:
    bool Has(int index) const { return index >= 0 && static_cast<size_t>(index) < cells.size(); }
};

class CsvTable {
public:
    int CountRows() const { return static_cast<int>(rows.size()); }
    bool HasColumn(int index) const { return index >= 0 && index < columnCount; }
    CsvRow* FindRow(int index) { return index >= 0 && index < CountRows() ? &rows[index] : nullptr; }
    std::optional<std::string_view> GetCellText(int row, int column) const;

    std::string GetColumnName(int index) const; // empty where there is none
    void SetColumnName(int index, std::string name);
    int FindColumn(std::string_view name) const; // ignoring the case of letters; -1: none

    void InsertColumn(int index = -1); // -1: at the end
    bool DeleteColumn(int index);      // false, with nothing changed, unless every row has that cell
    void InsertRow(int index = -1);
    bool DeleteRow(int index);
    void TruncateRows(int count);
    void Clear();

    // Appends the rows that match. Names that the text is said to have must be as many as its columns. What
    // was read before an error stays, but then the column count does too.
    CsvReadResult Read(CsvTokenizer tokens, std::span<const CsvCondition> conditions = {},
                       size_t namedColumns = 0);

    void Sort(std::span<const CsvSortKey> keys);

    int columnCount = 0;
    std::vector<std::string> columnNames; // may be fewer than columns
    std::deque<CsvRow> rows;              // grids fill it from the front
};
