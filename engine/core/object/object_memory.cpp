#include "engine/core/object/object_memory.h"

#include <array>
#include <new>
#include <utility>

namespace {

class SpareBlocks {
public:
    ~SpareBlocks() {
        while (first_) ::operator delete(Pop());
    }
    bool IsEmpty() const { return !first_; }
    bool IsFull() const { return count_ == most; }
    void Push(void* memory) {
        first_ = new (memory) Block{first_};
        count_++;
    }
    void* Pop() {
        count_--;
        return std::exchange(first_, first_->next);
    }

private:
    struct Block {
        Block* next;
    };
    static constexpr int most = 512; // more than die between two sweeps
    Block* first_ = nullptr;
    int count_ = 0;
};

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr bool keepsBlocks = false; // the sanitizers watch over memory that was given back
#else
constexpr bool keepsBlocks = true;
#endif

// The heap gives out blocks whose sizes are 8 above a multiple of 16.
constexpr size_t step = 16, extra = 8, largest = 376;
constexpr size_t StepsFor(size_t size) {
    return size <= extra ? 0 : (size - extra + step - 1) / step;
}
thread_local std::array<SpareBlocks, StepsFor(largest) + 1> spare; // by size

// Null for what is large, and rare.
SpareBlocks* SpareOf(size_t size) {
    return keepsBlocks && size <= largest ? &spare[StepsFor(size)] : nullptr;
}

} // namespace

void* ObjectMemory::Take(size_t size) {
    SpareBlocks* blocks = SpareOf(size);
    if (blocks && !blocks->IsEmpty()) return blocks->Pop();
    return ::operator new(blocks ? StepsFor(size) * step + extra : size);
}

void ObjectMemory::Give(void* memory, size_t size) {
    SpareBlocks* blocks = SpareOf(size);
    if (blocks && !blocks->IsFull())
        blocks->Push(memory);
    else
        ::operator delete(memory);
}
