// The name of a node. Copies share it, and most objects that scripts make have none.
#pragma once

#include <atomic>
#include <string>
#include <string_view>
#include <utility>

class NodeName {
public:
    explicit NodeName(std::string_view name)
        : shared_(name.empty() ? nullptr : new Shared{std::string(name)}) {}
    NodeName(const NodeName& other) : shared_(other.shared_) {
        if (shared_) shared_->holders.fetch_add(1, std::memory_order_relaxed);
    }
    NodeName& operator=(NodeName other) noexcept {
        std::swap(shared_, other.shared_);
        return *this;
    }
    ~NodeName() {
        if (shared_ && shared_->holders.fetch_sub(1, std::memory_order_acq_rel) == 1) delete shared_;
    }

    const std::string& Text() const {
        static const std::string none;
        return shared_ ? shared_->text : none;
    }

private:
    struct Shared {
        const std::string text;
        std::atomic<int32_t> holders{1};
    };
    Shared* shared_;
};
