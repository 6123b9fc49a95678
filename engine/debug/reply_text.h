// An XML reply to the designer, element by element.
#pragma once

#include <string>
#include <string_view>
#include <vector>

// Texts are the engine's, unless they are wide.
class ReplyElement {
public:
    explicit ReplyElement(std::string_view name) : name_(name) {}

    ReplyElement& With(std::string_view attribute, std::u16string_view value);
    ReplyElement& With(std::string_view attribute, std::string_view value);
    ReplyElement& With(std::string_view attribute, int value) {
        return With(attribute, std::to_string(value));
    }

private:
    friend class ReplyText;

    std::string_view name_;
    std::string attributes_;
};

class ReplyText {
public:
    void Add(const ReplyElement& element);
    void AddWithText(const ReplyElement& element, std::string_view text);
    void Open(const ReplyElement& element);
    void Close();
    std::string Finish(); // closes what is open

private:
    void Begin(const ReplyElement& element);

    std::string text_ = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\r\n<ozrdebug>\r\n";
    std::vector<std::string_view> open_;
};
