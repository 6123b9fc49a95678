// The rows of one kind that a class offers to its target, found by name and by number.
#pragma once

#include "engine/core/classes/class_rows.h"
#include "engine/core/classes/name_key.h"

#include <span>
#include <vector>

// Positions by key; among equal keys the first stays first.
class PositionIndex {
public:
    void Add(uint32_t key) {
        if (2 * (count_ + 1) > cells_.size()) Grow();
        Put(key, static_cast<int32_t>(count_++));
    }
    template <class Accepts>
    int Find(uint32_t key, Accepts accepts) const {
        if (cells_.empty()) return -1;
        for (size_t at = key & Mask(); cells_[at].position >= 0; at = (at + 1) & Mask())
            if (cells_[at].key == key && accepts(cells_[at].position)) return cells_[at].position;
        return -1;
    }

private:
    struct Cell {
        uint32_t key;
        int32_t position = -1;
    };
    size_t Mask() const { return cells_.size() - 1; }
    void Put(uint32_t key, int32_t position) {
        size_t at = key & Mask();
        while (cells_[at].position >= 0) at = (at + 1) & Mask();
        cells_[at] = {key, position};
    }
    void Grow();

    std::vector<Cell> cells_; // a power of two, at most half used
    size_t count_ = 0;
};

inline int MemberId(const OzrPropertyEntry& row) {
    return row.id;
}
inline int MemberId(const OzrMethodEntry& row) {
    return row.id;
}
inline int MemberId(const OzrEventEntry& row) {
    return row.code;
}
inline int MemberId(const OzrConstantEntry&) {
    return 0;
}

// Whether a row may have the number of one with another name.
inline bool SharesNumber(const OzrPropertyEntry& row) {
    return row.isOtherName;
}
inline bool SharesNumber(const OzrMethodEntry& row) {
    return row.isOtherName;
}
inline bool SharesNumber(const OzrEventEntry&) {
    return false;
}
inline bool SharesNumber(const OzrConstantEntry&) { // it has none
    return true;
}
[[noreturn]] void RefuseSharedNumber(int number, const char* name, const char* other);

template <class Row>
class MemberTable {
public:
    void Add(const Row& row) {
        const Row* same = SharesNumber(row) ? nullptr : FindById(MemberId(row));
        if (same && !NameKey(same->name).Names(row.name))
            RefuseSharedNumber(MemberId(row), same->name, row.name);
        rows_.push_back(&row);
        byName_.Add(HashName(row.name));
        byId_.Add(static_cast<uint32_t>(MemberId(row)));
    }

    // Null when absent.
    const Row* Find(const NameKey& name) const {
        return At(byName_.Find(name.hash, [&](int at) { return name.Names(rows_[at]->name, name.hash); }));
    }
    const Row* FindById(int id) const { return At(PositionOf(id)); }
    int PositionOf(int id) const { // -1 when absent
        return byId_.Find(static_cast<uint32_t>(id), [](int) { return true; });
    }
    std::span<const Row* const> Rows() const { return rows_; }

private:
    const Row* At(int position) const { return position < 0 ? nullptr : rows_[position]; }

    std::vector<const Row*> rows_;
    PositionIndex byName_, byId_;
};
