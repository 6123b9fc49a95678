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
    static constexpr int most = 256; // more than die between two sweeps
    Block* first_ = nullptr;
    int count_ = 0;
};

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr bool keepsBlocks = false; // the sanitizers watch over memory that was given back
#else
constexpr bool keepsBlocks = true;
#endif

constexpr size_t step = 16, largest = 384;
thread_local std::array<SpareBlocks, largest / step> spare; // by size

// Null for what is large, and rare.
SpareBlocks* SpareOf(size_t size) {
    return keepsBlocks && size - 1 < largest ? &spare[(size - 1) / step] : nullptr;
}

} // namespace

void* ObjectMemory::Take(size_t size) {
    SpareBlocks* blocks = SpareOf(size);
    if (blocks && !blocks->IsEmpty()) return blocks->Pop();
    return ::operator new(blocks ? (1 + (size - 1) / step) * step : size);
}

void ObjectMemory::Give(void* memory, size_t size) {
    SpareBlocks* blocks = SpareOf(size);
    if (blocks && !blocks->IsFull())
        blocks->Push(memory);
    else
        ::operator delete(memory);
}
