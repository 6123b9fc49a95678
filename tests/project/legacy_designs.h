// Makes designs in the earlier designer's binary format.
#pragma once

#include <cstdint>
#include <string>
#include <tuple>
#include <vector>

namespace legacy_designs {

inline std::string Number(uint32_t value, int size = 4) {
    std::string bytes;
    for (int i = 0; i < size; i++) bytes += static_cast<char>(value >> 8 * i);
    return bytes;
}

inline std::string Text(const std::string& text) {
    return Number(text.size(), 1) + text;
}

struct Entry {
    int kind;
    std::string name;
    std::vector<std::tuple<int, bool, std::string>> fields = {};
    std::vector<Entry> children = {};
    std::string event = {}, initialCode = {}, item = {}, comment = {};
    bool isDropped = false;

    std::string Bytes() const {
        std::string bytes = Number(children.size()) + Number(kind, 2) + Number(0) + Text(name) +
                            Number(isDropped) + std::string(6, 0) + Number(fields.size(), 2);
        for (const auto& [index, isBound, value] : fields)
            bytes += Number(index, 2) + Number(1) + Number(isBound) + Text(value);
        bytes +=
            event.empty() ? Number(0) : Number(1) + Text("Touch") + Text("$TOUCH") + Text(event) + Number(1);
        bytes += Text(initialCode) + (item.empty() ? Number(0) : Number(1) + Text(item) + Text("1")) +
                 Text(comment);
        for (const Entry& child : children) bytes += child.Bytes();
        return bytes;
    }
};

inline std::string Design(const Entry& root, uint32_t fileVersion = 1283) {
    return std::string("YDF\0", 4) + Number(fileVersion) + Number(0x10002) + Number(1) +
           std::string(31 * 4, 0) + Number(48, 2) + Number(1) + Number(8) + Number(4) + std::string(200, 0) +
           Text("") + Number(0) + std::string(6, 0) + Text("Order") + Number(UINT32_MAX) + root.Bytes();
}

inline const Entry sample{
    .kind = 48,
    .name = "Order",
    .fields = {{12, false, "400"}, {10, false, "0"}, {11, false, "5"}, {24, false, "not of a form"}},
    .children = {{.kind = 10, .name = "gone", .isDropped = true},
                 {.kind = 10,
                  .name = "sum",
                  .fields = {{1, false, "$NUMBER"}, {2, true, "a +\r\nb"}},
                  .event = "x();\r\n"},
                 {.kind = 9,
                  .name = "list",
                  .fields = {{22, false, "$NONE"}},
                  .children = {{.kind = 27, .name = "rows", .fields = {{42, false, "3"}}}},
                  .item = "one"}},
    .initialCode = "Start();",
    .comment = "\x93\xfa\r\nsecond"};

} // namespace legacy_designs
