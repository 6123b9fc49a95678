// Shared types of the window layer: handles, points, rectangles, packed message words.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace plat {

using Text = std::u16string;
using TextView = std::u16string_view;

using UINT = unsigned;
using DWORD = uint32_t;
using WPARAM = uintptr_t;
using LPARAM = intptr_t;
using LRESULT = intptr_t;
using COLORREF = uint32_t; // red in the low byte

struct POINT {
    int x = 0, y = 0;
    bool operator==(const POINT&) const = default;
};

struct SIZE {
    int cx = 0, cy = 0;
    bool operator==(const SIZE&) const = default;
};

// Right and bottom lie outside.
struct RECT {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const RECT&) const = default;
    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    bool IsEmpty() const { return right <= left || bottom <= top; }
    bool Contains(POINT p) const { return p.x >= left && p.x < right && p.y >= top && p.y < bottom; }
    RECT MovedBy(int dx, int dy) const { return {left + dx, top + dy, right + dx, bottom + dy}; }
};

// A window: a slot and its generation, never an address, so that a dead window is always recognised.
struct HWND {
    uint64_t id = 0;
    explicit operator bool() const { return id != 0; }
    bool operator==(const HWND&) const = default;
    LPARAM AsParam() const { return static_cast<LPARAM>(id); }
    static HWND FromParam(LPARAM value) { return HWND{static_cast<uint64_t>(value)}; }
    static HWND FromParam(WPARAM value) { return HWND{value}; }
};

// Drawing objects are counted inside; DeleteObject gives up the caller's share.
using HPEN = struct Pen*;
using HBRUSH = struct Brush*;
using HFONT = struct Font*;
using HBITMAP = struct Bitmap*;
using HRGN = struct Region*;
using HCURSOR = struct Cursor*;
using HICON = struct Icon*;
using HIMAGELIST = struct ImageList*;
using HDC = struct Dc*;

constexpr COLORREF RGB(int red, int green, int blue) {
    return static_cast<COLORREF>(red | green << 8 | blue << 16);
}
constexpr int GetRValue(COLORREF color) {
    return color & 0xFF;
}
constexpr int GetGValue(COLORREF color) {
    return color >> 8 & 0xFF;
}
constexpr int GetBValue(COLORREF color) {
    return color >> 16 & 0xFF;
}

constexpr int LOWORD(uintptr_t value) {
    return value & 0xFFFF;
}
constexpr int HIWORD(uintptr_t value) {
    return value >> 16 & 0xFFFF;
}
constexpr int GetX(LPARAM value) {
    return static_cast<int16_t>(value);
} // signed halves
constexpr int GetY(LPARAM value) {
    return static_cast<int16_t>(value >> 16);
}
constexpr LPARAM MAKELPARAM(int low, int high) {
    return static_cast<LPARAM>(static_cast<uint32_t>(low & 0xFFFF) | static_cast<uint32_t>(high) << 16);
}
constexpr WPARAM MAKEWPARAM(int low, int high) {
    return static_cast<WPARAM>(MAKELPARAM(low, high));
}

} // namespace plat
