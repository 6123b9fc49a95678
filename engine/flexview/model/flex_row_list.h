// The rows of a grid in their order. A row is found by its index, and the index by the row, at once.
#pragma once

#include "engine/flexview/model/flex_cell.h"

#include <span>

class FlexRowEntry {
public:
    explicit FlexRowEntry(std::vector<FlexCell> cells) : cells_(std::move(cells)) {}

    bool IsDeleted() const { return state_ != State::Live; } // then it has no cells
    bool IsGone() const { return state_ == State::Gone; }    // nor a place
    FlexCell& CellOf(const FlexColumn& column) { return cells_[static_cast<size_t>(column.slot)]; }

private:
    friend class FlexRowList;
    friend class FlexTable;
    enum class State : uint8_t { Live, Deleted, Gone };

    std::vector<FlexCell> cells_;
    const FlexRowEntry* stoodBehind_ = nullptr; // of a deleted row
    int place_ = 0;                             // in the list's buffer
    State state_ = State::Live;
};

using FlexRowRef = std::shared_ptr<FlexRowEntry>;

// A buffer with a gap where the last change was: scripts insert and delete next to what they did before.
class FlexRowList {
public:
    FlexRowList() = default;
    ~FlexRowList();
    FlexRowList(const FlexRowList&) = delete;
    FlexRowList& operator=(const FlexRowList&) = delete;

    int Count() const { return static_cast<int>(buffer_.size()) - gapSize_; }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    const FlexRowRef& operator[](int index) const { return buffer_[PlaceOf(index)]; }
    int IndexOf(const FlexRowEntry& live) const {
        return live.place_ < gap_ ? live.place_ : live.place_ - gapSize_;
    }
    // These two also answer for a deleted row that is not gone, from where it stood.
    int IndexBefore(const FlexRowEntry& row) const;
    int IndexBehind(const FlexRowEntry& row) const;

    void Insert(int index, std::span<FlexRowRef> rows); // all of them, or it throws and inserts none
    void Delete(int index);
    void DeleteAll();
    void ForgetDeleted();
    void Reorder(std::span<const int> order); // the old index of each row

private:
    size_t PlaceOf(int index) const { return static_cast<size_t>(index < gap_ ? index : index + gapSize_); }
    void Put(int place, FlexRowRef row);
    void MoveGap(int index);
    void Bury(FlexRowRef row, const FlexRowEntry* stoodBehind);

    std::vector<FlexRowRef> buffer_;
    int gap_ = 0, gapSize_ = 0;
    std::vector<FlexRowRef> deleted_;
};
