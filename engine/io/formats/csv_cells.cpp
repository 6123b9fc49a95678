#include "engine/io/formats/csv_cells.h"

void CsvCells::Set(size_t index, std::string_view text) {
    const size_t start = StartOf(index), end = ends_[index];
    text_.replace(start, end - start, text);
    const size_t longer = text.size() - (end - start); // wraps around when it is shorter
    for (size_t i = index; i < ends_.size(); i++) ends_[i] += static_cast<uint32_t>(longer);
}

void CsvCells::Insert(size_t index) {
    ends_.insert(ends_.begin() + static_cast<std::ptrdiff_t>(index), static_cast<uint32_t>(StartOf(index)));
}

void CsvCells::Erase(size_t index) {
    Set(index, {});
    ends_.erase(ends_.begin() + static_cast<std::ptrdiff_t>(index));
}

void CsvCells::Resize(size_t count) {
    ends_.resize(count, static_cast<uint32_t>(text_.size()));
    text_.resize(StartOf(count));
}
