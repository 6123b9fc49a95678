#include "engine/flexview/model/flex_row_list.h"

FlexRowList::~FlexRowList() {
    DeleteAll();
    ForgetDeleted();
}

int FlexRowList::IndexBefore(const FlexRowEntry& row) const {
    if (!row.IsDeleted()) return IndexOf(row) - 1;
    const FlexRowEntry* before = row.stoodBehind_;
    while (before && before->IsDeleted()) before = before->stoodBehind_;
    return before ? IndexOf(*before) : -1;
}

int FlexRowList::IndexBehind(const FlexRowEntry& row) const {
    return (row.IsDeleted() ? IndexBefore(row) : IndexOf(row)) + 1;
}

void FlexRowList::Put(int place, FlexRowRef row) {
    row->place_ = place;
    buffer_[static_cast<size_t>(place)] = std::move(row);
}

void FlexRowList::MoveGap(int index) {
    const auto move = [this](int from, int to) { Put(to, std::move(buffer_[static_cast<size_t>(from)])); };
    if (gapSize_ == 0) gap_ = index;
    for (; gap_ > index; gap_--) move(gap_ - 1, gap_ - 1 + gapSize_);
    for (; gap_ < index; gap_++) move(gap_ + gapSize_, gap_);
}

void FlexRowList::Insert(int index, std::span<FlexRowRef> rows) {
    if (rows.size() > static_cast<size_t>(gapSize_)) {
        const int count = Count();
        MoveGap(count);
        buffer_.resize(static_cast<size_t>(count + count / 2) + rows.size());
        gapSize_ = static_cast<int>(buffer_.size()) - count;
    }
    MoveGap(index);
    for (FlexRowRef& row : rows) Put(gap_++, std::move(row));
    gapSize_ -= static_cast<int>(rows.size());
}

void FlexRowList::Bury(FlexRowRef row, const FlexRowEntry* stoodBehind) {
    row->state_ = FlexRowEntry::State::Deleted;
    row->stoodBehind_ = stoodBehind;
    row->cells_ = std::vector<FlexCell>();
    deleted_.push_back(std::move(row));
}

void FlexRowList::Delete(int index) {
    MoveGap(index);
    Bury(std::move(buffer_[PlaceOf(index)]), index > 0 ? (*this)[index - 1].get() : nullptr);
    gapSize_++;
}

void FlexRowList::DeleteAll() {
    for (FlexRowRef& row : std::exchange(buffer_, {}))
        if (row) Bury(std::move(row), nullptr);
    gap_ = gapSize_ = 0;
}

void FlexRowList::ForgetDeleted() {
    for (const FlexRowRef& row : std::exchange(deleted_, {})) {
        row->state_ = FlexRowEntry::State::Gone;
        row->stoodBehind_ = nullptr;
    }
}

void FlexRowList::Reorder(std::span<const int> order) {
    MoveGap(Count());
    std::vector<FlexRowRef> old = std::exchange(buffer_, std::vector<FlexRowRef>(order.size()));
    gap_ = gapSize_ = 0;
    for (const int index : order) Put(gap_++, std::move(old[static_cast<size_t>(index)]));
}
