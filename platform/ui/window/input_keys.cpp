// Keys of Qt and of the keyboard as virtual keys and characters.
#include "platform/ui/window/input.h"
#include "platform/ui/window/input_queue.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <algorithm>
#include <span>

namespace plat {

namespace {

struct KeyPair {
    int qtKey;
    int virtualKey;
};

constexpr KeyPair namedKeys[] = {
    {Qt::Key_Backspace, VK_BACK},
    {Qt::Key_Tab, VK_TAB},
    {Qt::Key_Backtab, VK_TAB},
    {Qt::Key_Return, VK_RETURN},
    {Qt::Key_Enter, VK_RETURN},
    {Qt::Key_Shift, VK_SHIFT},
    {Qt::Key_Control, VK_CONTROL},
    {Qt::Key_Alt, VK_MENU},
    {Qt::Key_Pause, VK_PAUSE},
    {Qt::Key_CapsLock, VK_CAPITAL},
    {Qt::Key_Kana_Lock, VK_KANA},
    {Qt::Key_Hiragana_Katakana, VK_KANA},
    {Qt::Key_Escape, VK_ESCAPE},
    {Qt::Key_Henkan, VK_CONVERT},
    {Qt::Key_Muhenkan, VK_NONCONVERT},
    {Qt::Key_Space, VK_SPACE},
    {Qt::Key_PageUp, VK_PRIOR},
    {Qt::Key_PageDown, VK_NEXT},
    {Qt::Key_End, VK_END},
    {Qt::Key_Home, VK_HOME},
    {Qt::Key_Left, VK_LEFT},
    {Qt::Key_Up, VK_UP},
    {Qt::Key_Right, VK_RIGHT},
    {Qt::Key_Down, VK_DOWN},
    {Qt::Key_Print, VK_SNAPSHOT},
    {Qt::Key_SysReq, VK_SNAPSHOT},
    {Qt::Key_Insert, VK_INSERT},
    {Qt::Key_Delete, VK_DELETE},
    {Qt::Key_Meta, VK_LWIN},
    {Qt::Key_Super_L, VK_LWIN},
    {Qt::Key_Menu, VK_APPS},
    {Qt::Key_NumLock, VK_NUMLOCK},
    {Qt::Key_ScrollLock, VK_SCROLL},
};

constexpr KeyPair keypadSigns[] = {
    {'*', VK_MULTIPLY}, {'+', VK_ADD},     {',', VK_SEPARATOR},
    {'-', VK_SUBTRACT}, {'.', VK_DECIMAL}, {'/', VK_DIVIDE},
};

// Signs that a Japanese keyboard has without Shift.
constexpr KeyPair signs[] = {
    {':', 0xBA}, {';', 0xBB}, {',', 0xBC},  {'-', 0xBD}, {'.', 0xBE}, {'/', 0xBF},
    {'@', 0xC0}, {'[', 0xDB}, {'\\', 0xDC}, {']', 0xDD}, {'^', 0xDE}, {Qt::Key_yen, 0xDC},
};

// And those with Shift, by the key they stand on.
constexpr KeyPair shiftedSigns[] = {
    {'!', '1'},  {'"', '2'},  {'#', '3'},  {'$', '4'},  {'%', '5'},  {'&', '6'},  {'\'', '7'},
    {'(', '8'},  {')', '9'},  {'=', 0xBD}, {'~', 0xDE}, {'|', 0xDC}, {'`', 0xC0}, {'{', 0xDB},
    {'}', 0xDD}, {'+', 0xBB}, {'*', 0xBA}, {'<', 0xBC}, {'>', 0xBE}, {'?', 0xBF}, {'_', 0xE2},
};

// Keys that carry digits and signs, by scan code.
constexpr KeyPair scanCodes[] = {
    {2, '1'},   {3, '2'},   {4, '3'},   {5, '4'},   {6, '5'},   {7, '6'},    {8, '7'},   {9, '8'},
    {10, '9'},  {11, '0'},  {12, 0xBD}, {13, 0xDE}, {26, 0xC0}, {27, 0xDB},  {39, 0xBB}, {40, 0xBA},
    {43, 0xDD}, {51, 0xBC}, {52, 0xBE}, {53, 0xBF}, {89, 0xE2}, {124, 0xDC},
};

int Find(std::span<const KeyPair> table, int key) {
    const auto found =
        std::find_if(table.begin(), table.end(), [key](const KeyPair& p) { return p.qtKey == key; });
    return found == table.end() ? 0 : found->virtualKey;
}

// The scan code on a desktop is 8 more than the keyboard's own. There is none when a program made the event.
int ScanCodeOf(const QKeyEvent& event) {
    constexpr quint32 offset = 8;
    return event.nativeScanCode() > offset ? static_cast<int>(event.nativeScanCode() - offset) & 0xFF : 0;
}

// A shifted key is still the same key, so the sign it gives tells less than the place it has.
int SignKey(int key, int scanCode, bool shift) {
    if (!shift) {
        if (const int found = Find(signs, key)) return found;
    }
    if (const int found = Find(scanCodes, scanCode)) return found;
    if (const int found = Find(shiftedSigns, key)) return found;
    return Find(signs, key);
}

int VirtualKeyOf(const QKeyEvent& event) {
    const int key = event.key();
    if (const int named = Find(namedKeys, key)) return named;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24) return VK_F1 + key - Qt::Key_F1;
    if (key >= 'A' && key <= 'Z') return key;
    if (IsDecimalKey(LPARAM(ScanCodeOf(event)) << 16)) return VK_DECIMAL; // whatever it types
    if (event.modifiers() & Qt::KeypadModifier) {
        if (key >= '0' && key <= '9') return VK_NUMPAD0 + key - '0';
        if (const int sign = Find(keypadSigns, key)) return sign;
    }
    if (key >= '0' && key <= '9') return key;
    return SignKey(key, ScanCodeOf(event), event.modifiers() & Qt::ShiftModifier);
}

// Control characters come from here, as Qt's texts for them differ from key to key.
Text CharactersOf(const QKeyEvent& event, int virtualKey, const HeldKeys& held) {
    const bool isControl = held.control && !held.alt; // both together choose a sign on some keyboards
    switch (virtualKey) {
    case VK_BACK: return isControl ? u"\x7F" : u"\b";
    case VK_TAB: return u"\t";
    case VK_RETURN: return isControl ? u"\n" : u"\r";
    case VK_ESCAPE: return u"\x1B";
    case VK_SPACE: return u" ";
    default: break;
    }
    if (isControl) {
        if (virtualKey >= 'A' && virtualKey <= 'Z')
            return Text(1, static_cast<char16_t>(virtualKey - 'A' + 1));
        if (virtualKey >= 0xDB && virtualKey <= 0xDD)
            return Text(1, static_cast<char16_t>(virtualKey - 0xDB + 27));
        return {};
    }
    const Text text = event.text().toStdU16String();
    return !text.empty() && text[0] >= u' ' && text[0] != u'\x7F' ? text : Text();
}

} // namespace

Input ReadKey(const QKeyEvent& event) {
    constexpr LPARAM repeat = LPARAM(1) << 30, up = LPARAM(3) << 30;
    Input input;
    input.kind = event.type() == QEvent::KeyPress ? Input::KeyDown : Input::KeyUp;
    const bool isDown = input.kind == Input::KeyDown;
    const Qt::KeyboardModifiers modifiers = event.modifiers();
    const Qt::MouseButtons buttons = QGuiApplication::mouseButtons();
    input.held = {modifiers.testFlag(Qt::ShiftModifier), modifiers.testFlag(Qt::ControlModifier),
                  modifiers.testFlag(Qt::AltModifier),   buttons.testFlag(Qt::LeftButton),
                  buttons.testFlag(Qt::RightButton),     buttons.testFlag(Qt::MiddleButton)};

    input.virtualKey = VirtualKeyOf(event);
    // Desktops disagree on whether such a key counts itself.
    if (input.virtualKey == VK_SHIFT) input.held.shift = isDown;
    if (input.virtualKey == VK_CONTROL) input.held.control = isDown;
    if (input.virtualKey == VK_MENU) input.held.alt = isDown;

    const int scanCode = std::max(ScanCodeOf(event), 1);
    input.keyData = 1 | scanCode << 16 | (isDown ? (event.isAutoRepeat() ? repeat : 0) : up);
    input.stamp = event.timestamp();
    input.isFromKeyboard = event.nativeScanCode() != 0; // which no program gives
    input.isRepeat = event.isAutoRepeat();
    if (isDown) input.characters = CharactersOf(event, input.virtualKey, input.held);
    return input;
}

Input HearKey(const QKeyEvent& event) {
    Input input = ReadKey(event);
    const InputTime now = InputTime::Now(input.stamp);
    Rhythm& rhythm = KeyboardRhythm();
    if (input.kind == Input::KeyUp) {
        rhythm.OnRelease(input.virtualKey, now);
    } else {
        input.stroke = rhythm.OnPress(input.virtualKey, now, input.isRepeat);
    }
    input.code = rhythm.Code();
    return input;
}

int QtKeyOf(int virtualKey) {
    if (virtualKey >= VK_F1 && virtualKey <= VK_F24) return Qt::Key_F1 + virtualKey - VK_F1;
    if (virtualKey >= VK_NUMPAD0 && virtualKey <= VK_NUMPAD0 + 9) return '0' + virtualKey - VK_NUMPAD0;
    for (const std::span<const KeyPair> table :
         {std::span<const KeyPair>(namedKeys), std::span<const KeyPair>(keypadSigns),
          std::span<const KeyPair>(signs)}) {
        for (const KeyPair& pair : table) {
            if (pair.virtualKey == virtualKey) return pair.qtKey;
        }
    }
    return virtualKey >= '0' && virtualKey <= 'Z' ? virtualKey : virtualKey == 0xE2 ? '_' : 0;
}

} // namespace plat
