// Objects on the clipboard: all that it takes to make them again in another script. Texts are UTF-8.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct COzrClipInfo {
    std::string name;
    int32_t arraySize = -1; // no array
    std::string className;
    int32_t display = 0; // 1 for a visible object, which alone has a place
    int32_t x = 0, y = 0, width = 0, height = 0;
    std::string definition; // a whole declaration

    bool operator==(const COzrClipInfo&) const = default;
};

constexpr const char* objectClipboardFormat = "yoxdesigner*04.02.00*OzrObject";

std::string WriteClipRecords(std::span<const COzrClipInfo> records);
// None when they are damaged.
std::optional<std::vector<COzrClipInfo>> ReadClipRecords(std::string_view bytes);

void PutOnClipboard(std::span<const COzrClipInfo> records);
std::vector<COzrClipInfo> ObjectsOnClipboard();
