// A counted handle on a node, a document or an attribute map.
#pragma once

#include <utility>

template <class Counted>
class xmlRef {
public:
    xmlRef() = default;
    // Shares an object that somebody else holds.
    explicit xmlRef(Counted* shared) : held_(shared) {
        if (held_) held_->AddRef();
    }
    // Takes over a reference that a call handed out, as the factory methods do.
    static xmlRef Adopt(Counted* handedOver) {
        xmlRef ref;
        ref.held_ = handedOver;
        return ref;
    }
    xmlRef(const xmlRef& other) : xmlRef(other.held_) {}
    xmlRef(xmlRef&& other) noexcept : held_(std::exchange(other.held_, nullptr)) {}
    xmlRef& operator=(xmlRef other) noexcept {
        std::swap(held_, other.held_);
        return *this;
    }
    ~xmlRef() {
        if (held_) held_->Release();
    }

    Counted* get() const { return held_; }
    Counted* operator->() const { return held_; }
    Counted& operator*() const { return *held_; }
    explicit operator bool() const { return held_ != nullptr; }

    // Gives the reference to the caller.
    [[nodiscard]] Counted* Detach() { return std::exchange(held_, nullptr); }

private:
    Counted* held_ = nullptr;
};

template <class Counted>
xmlRef<Counted> xmlAdopt(Counted* handedOver) {
    return xmlRef<Counted>::Adopt(handedOver);
}
