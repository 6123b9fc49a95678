#include "engine/core/object/object_memory.h"

#include "engine/core/object/ozr_object.h"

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
    static constexpr int most = 1024; // more than die between two sweeps
    Block* first_ = nullptr;
    int count_ = 0;
};

thread_local SpareBlocks spare;

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr bool keepsBlocks = false; // the sanitizers watch over memory that was given back
#else
constexpr bool keepsBlocks = true;
#endif

} // namespace

void* ObjectMemory::Take(size_t size) {
    return size != sizeof(OzrObject) || spare.IsEmpty() ? ::operator new(size) : spare.Pop();
}

void ObjectMemory::Give(void* memory, size_t size) {
    if (!keepsBlocks || size != sizeof(OzrObject) || spare.IsFull())
        ::operator delete(memory);
    else
        spare.Push(memory);
}
