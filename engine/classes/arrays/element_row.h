// The elements of an Array from 0 on. Its first ones go as quickly as its last, since lists are also queues.
#pragma once

#include "engine/classes/arrays/array_element.h"
#include "engine/core/object/object_memory.h"

#include <algorithm>
#include <vector>

class ElementRow {
public:
    size_t size() const { return all_.size() - gone_; }
    bool empty() const { return size() == 0; }
    ArrayElement* begin() { return all_.data() + gone_; }
    ArrayElement* end() { return all_.data() + all_.size(); }
    const ArrayElement* begin() const { return all_.data() + gone_; }
    const ArrayElement* end() const { return all_.data() + all_.size(); }
    ArrayElement& operator[](size_t index) { return all_[gone_ + index]; }
    const ArrayElement& operator[](size_t index) const { return all_[gone_ + index]; }

    void reserve(size_t count) { all_.reserve(gone_ + count); }
    void resize(size_t count) { all_.resize(gone_ + count); }
    void push_back(ArrayElement element) { all_.push_back(std::move(element)); }
    void clear() {
        all_.clear();
        gone_ = 0;
    }

    ArrayElement Take(size_t index) { // those on its shorter side close the gap
        ArrayElement taken = std::move((*this)[index]);
        if (index >= size() / 2) {
            all_.erase(all_.begin() + static_cast<ptrdiff_t>(gone_ + index));
            return taken;
        }
        std::move_backward(begin(), begin() + index, begin() + index + 1);
        *begin() = {};
        if (++gone_ * 2 > all_.size()) {
            all_.erase(all_.begin(), all_.begin() + static_cast<ptrdiff_t>(gone_));
            gone_ = 0;
        }
        return taken;
    }

private:
    std::vector<ArrayElement, ObjectMemory::Allocator<ArrayElement>> all_;
    size_t gone_ = 0; // in front of the first
};
