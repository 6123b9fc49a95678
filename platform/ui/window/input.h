// Keyboard state, pointer, cursors and gestures.
#pragma once

#include "platform/base/types.h"

namespace plat {

enum : int {
    VK_LBUTTON = 1,
    VK_RBUTTON = 2,
    VK_MBUTTON = 4,
    VK_BACK = 8,
    VK_TAB = 9,
    VK_RETURN = 13,
    VK_SHIFT = 0x10,
    VK_CONTROL = 0x11,
    VK_MENU = 0x12, // Alt
    VK_PAUSE = 0x13,
    VK_CAPITAL = 0x14,
    VK_KANA = 0x15,
    VK_ESCAPE = 0x1B,
    VK_CONVERT = 0x1C,
    VK_NONCONVERT = 0x1D,
    VK_SPACE = 0x20,
    VK_PRIOR = 0x21,
    VK_NEXT = 0x22,
    VK_END = 0x23,
    VK_HOME = 0x24,
    VK_LEFT = 0x25,
    VK_UP = 0x26,
    VK_RIGHT = 0x27,
    VK_DOWN = 0x28,
    VK_SNAPSHOT = 0x2C,
    VK_INSERT = 0x2D,
    VK_DELETE = 0x2E,
    VK_LWIN = 0x5B,
    VK_APPS = 0x5D,
    VK_NUMPAD0 = 0x60,
    VK_MULTIPLY = 0x6A,
    VK_ADD = 0x6B,
    VK_SEPARATOR = 0x6C,
    VK_SUBTRACT = 0x6D,
    VK_DECIMAL = 0x6E,
    VK_DIVIDE = 0x6F,
    VK_F1 = 0x70, // and so on up to F24
    VK_F4 = 0x73,
    VK_F10 = 0x79,
    VK_F24 = 0x87,
    VK_NUMLOCK = 0x90,
    VK_SCROLL = 0x91,
    VK_PROCESSKEY = 0xE5, // taken by the input method
};

// Shift, Ctrl, Alt and the mouse buttons, as of the message being handled.
bool IsKeyDown(int virtualKey);

POINT GetCursorPos();             // on the screen, as of the message being handled
int64_t MillisecondsSincePress(); // of the pointer, until that message came

enum class CursorKind {
    Arrow,
    IBeam,
    Wait,
    Cross,
    SizeAll,
    SizeWestEast,
    SizeNorthSouth,
    SizeNwSe,
    SizeNeSw,
    Hand
};
HCURSOR LoadCursor(CursorKind kind); // never deleted
CursorKind KindOf(HCURSOR cursor);
void SetCursor(HCURSOR cursor); // of the window under the pointer; null: none
HCURSOR GetCursor();

// Called inside a press: waits for the release, a move of more than 4 pixels, or 500 ms. Only the last is a
// tap and hold.
constexpr int GESTURE_HOLD = 1000;
int RecognizeGesture(HWND window, POINT client);

// What the key-down being handled types: its characters are sent after it, unless they are dropped.
TextView CharactersOfKey();
void DropCharacters();

// The number pad's decimal key, by the key data of its messages: in some countries it types a comma.
constexpr bool IsDecimalKey(LPARAM keyData) {
    constexpr LPARAM scanCode = 83;
    return (keyData >> 16 & 0xFF) == scanCode;
}

} // namespace plat
