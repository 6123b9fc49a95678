#include "designer/editor/viewers/edited_bytes.h"

#include <algorithm>

void EditedBytes::SetData(std::string bytes) {
    *this = {};
    bytes_ = std::move(bytes);
}

EditedBytes::Change EditedBytes::Apply(const Change& change) {
    const auto position = static_cast<size_t>(change.position), length = static_cast<size_t>(change.length);
    Change opposite{change.position, std::ssize(change.bytes), bytes_.substr(position, length)};
    bytes_.replace(position, length, change.bytes);
    return opposite;
}

void EditedBytes::Replace(int64_t position, int64_t length, std::string_view bytes) {
    if (length == 0 && bytes.empty()) return;
    if (savePoint_ > undo_.size()) savePoint_.reset();
    redo_.clear();
    undo_.push_back(Apply({position, length, std::string(bytes)}));
}

int64_t EditedBytes::Move(std::vector<Change>& from, std::vector<Change>& to) {
    const Change change = std::move(from.back());
    from.pop_back();
    to.push_back(Apply(change));
    return change.position + (change.length == 0 ? std::ssize(change.bytes) : 0);
}

std::optional<int64_t> EditedBytes::Find(std::string_view pattern, int64_t start, bool upwards,
                                         bool wraps) const {
    const std::string_view data = Data();
    const auto from = static_cast<size_t>(start);
    size_t found = upwards ? data.substr(0, from).rfind(pattern) : data.find(pattern, from);
    if (found == data.npos && wraps) found = upwards ? data.rfind(pattern) : data.find(pattern);
    return found == data.npos ? std::nullopt : std::optional<int64_t>(found);
}

int HexDigitOf(char16_t character) {
    if (character >= '0' && character <= '9') return character - '0';
    const int lower = character | 32;
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

std::string BytePattern(std::string_view text) {
    const auto digit = [&](size_t at) {
        return at < text.size() ? HexDigitOf(static_cast<uint8_t>(text[at])) : -1;
    };
    std::string bytes;
    for (size_t at = 0; digit(at) >= 0 && digit(at + 1) >= 0;) {
        bytes += static_cast<char>(digit(at) * 16 + digit(at + 1));
        at += 2;
        if (at == text.size()) return bytes;
        if (text[at] != ' ') break;
        at = std::min(text.find_first_not_of(' ', at), text.size());
    }
    return std::string(text);
}

int64_t OffsetOf(std::u16string_view text, int64_t caret) {
    constexpr int64_t beyondAnyFile = int64_t{1} << 48;
    text.remove_prefix(std::min(text.find_first_not_of(u' '), text.size()));
    const int direction = text.starts_with(u'+') - text.starts_with(u'-');
    int64_t value = 0;
    for (const char16_t c : text.substr(direction != 0))
        value = std::clamp(value * 16 + HexDigitOf(c), -beyondAnyFile, beyondAnyFile);
    return direction == 0 ? value : caret + direction * value;
}
