#pragma once

#include <algorithm>
#include <cstddef>
#include <memory>
#include <utility>
#include <vector>

// Memory that is taken piece by piece and goes as a whole. Its blocks are small enough for the system's
// allocator to keep them for the next document: fresh pages cost more than all that is written into them.
class xmlMemory {
public:
    // Room for so many units, with nothing in it.
    template <class Unit>
    Unit* Take(size_t count = 1) {
        const size_t size = count * sizeof(Unit);
        if (!std::align(alignof(Unit), size, free_, left_)) {
            if (size > largestPiece) return reinterpret_cast<Unit*>(AddBlock(size));
            left_ = std::min(largestBlock, firstBlock << std::min<size_t>(blocks_.size(), 10));
            free_ = AddBlock(left_);
        }
        left_ -= size;
        return static_cast<Unit*>(std::exchange(free_, static_cast<std::byte*>(free_) + size));
    }

private:
    static constexpr size_t firstBlock = 2048, largestPiece = 1024, largestBlock = 64 << 10;

    std::byte* AddBlock(size_t size) {
        return blocks_.emplace_back(std::make_unique_for_overwrite<std::byte[]>(size)).get();
    }

    std::vector<std::unique_ptr<std::byte[]>> blocks_;
    void* free_ = nullptr;
    size_t left_ = 0;
};
