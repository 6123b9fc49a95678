#pragma once

#include <memory>
#include <string_view>
#include <utility>

// The text of a node. A loaded one lies in the memory of its document until somebody changes it.
template <class Text>
class xmlBasicValue {
public:
    using View = std::basic_string_view<typename Text::value_type>;

    View Get() const { return own_ ? View(*own_) : lent_; }
    void Lend(View text) {
        own_.reset();
        lent_ = text;
    }
    Text& Change() {
        if (!own_) own_ = std::make_unique<Text>(lent_);
        return *own_;
    }

private:
    View lent_;
    std::unique_ptr<Text> own_;
};
