#include "engine/display/input/key_event_args.h"

#include "engine/display/object/ozr_display_object_base.h"
#include "platform/ui/window/input.h"

namespace {

// Keys with consecutive codes, and their names with blanks between them.
struct NameRun {
    int first;
    std::string_view names;
};
constexpr NameRun nameRuns[] = {
    {0x01, "LBUTTON RBUTTON CANCEL MBUTTON"},
    {0x08, "BACK TAB"},
    {0x0C, "CLEAR RETURN"},
    {0x13, "PAUSE CAPITAL KANA"},
    {0x17, "JUNJA FINAL HANJA"},
    {0x1B, "ESCAPE CONVERT NONCONVERT ACCEPT MODECHANGE SPACE PRIOR NEXT END HOME LEFT UP RIGHT DOWN SELECT "
           "PRINT EXECUTE SNAPSHOT INSERT DELETE HELP 0 1 2 3 4 5 6 7 8 9"},
    {0x3B, "; < = > ? @ A B C D E F G H I J K L M N O P Q R S T U V W X Y Z LWIN RWIN APPS"},
    {0x60, "NUMPAD0 NUMPAD1 NUMPAD2 NUMPAD3 NUMPAD4 NUMPAD5 NUMPAD6 NUMPAD7 NUMPAD8 NUMPAD9 MULTIPLY ADD "
           "SEPARATOR SUBTRACT DECIMAL DIVIDE"},
    {0x70, "F1 F2 F3 F4 F5 F6 F7 F8 F9 F10 F11 F12 F13 F14 F15 F16 F17 F18 F19 F20 F21 F22 F23 F24"},
    {0x90, "NUMLOCK SCROLL"},
    {0xA0, "LSHIFT RSHIFT LCONTROL RCONTROL LMENU RMENU"},
    {0xBA, ": ; , - . / @"},
    {0xDB, "[ \\ ] ^"},
    {0xE2, "\\"},
    {0xE5, "PROCESSKEY E6"},
    {0xE9, "E9 EA"},
    {0xF6, "ATTN CRSEL EXSEL EREOF PLAY ZOOM NONAME PA1 OEM_CLEAR"},
};

constexpr auto keyNames = [] {
    std::array<std::string_view, 256> all;
    all.fill("");
    for (const NameRun& run : nameRuns) {
        auto key = static_cast<size_t>(run.first);
        for (size_t at = 0; at < run.names.size(); at += all[key++].size() + 1)
            all[key] = run.names.substr(at, run.names.find(' ', at) - at);
    }
    return all;
}();

std::string_view NameOf(int key, bool isRun) {
    constexpr int modeChange = 0x1F;
    if (isRun && key >= plat::VK_NONCONVERT && key <= modeChange) return {};
    return static_cast<size_t>(key) < keyNames.size() ? keyNames[static_cast<size_t>(key)] : "";
}

struct NavigationRun {
    int first, count;
    int number, withShift; // of the first
    bool isOnDevices = true;
};
constexpr NavigationRun navigationRuns[] = {
    {plat::VK_TAB, 1, 1, 19},   {plat::VK_RETURN, 1, 2, 20},
    {plat::VK_F1, 12, 3, 21},   {plat::VK_ESCAPE, 1, 15, 33},
    {plat::VK_HOME, 1, 16, 34}, {plat::VK_PRIOR, 2, 17, 35},
    {plat::VK_END, 1, 37, 38},  {plat::VK_F1 + 12, 12, 39, 51, false},
};

int NavigationKeyOf(int key, bool shift, bool isRun) {
    for (const NavigationRun& run : navigationRuns)
        if (key >= run.first && key < run.first + run.count && (run.isOnDevices || !isRun))
            return (shift ? run.withShift : run.number) + key - run.first;
    return NavigationKey::None;
}

} // namespace

KeyEventArgs::KeyEventArgs(plat::HWND itsWindow, plat::UINT itsMessage, plat::WPARAM key, plat::LPARAM data,
                           const OzrDisplayObjectBase* object)
    : window(itsWindow),
      message(itsMessage),
      wParam(key),
      lParam(data),
      virtualKey(static_cast<int>(key)),
      shift(plat::IsKeyDown(plat::VK_SHIFT)),
      ctrl(plat::IsKeyDown(plat::VK_CONTROL)),
      alt(plat::IsKeyDown(plat::VK_MENU)) {
    const bool isRun = !object || object->IsRunEdition();
    navigationKey = NavigationKeyOf(virtualKey, shift, isRun);
    name = NameOf(virtualKey, isRun);
    if (object && isRun && message == plat::WM_KEYDOWN && navigationKey && !alt && !ctrl)
        FindDirection(*object);
}

KeyEventArgs KeyEventArgs::MadeUpTab(plat::HWND window) {
    KeyEventArgs tab(window, plat::WM_KEYDOWN, plat::VK_TAB, 0, nullptr);
    tab.direction = Next;
    return tab;
}

// The nearest object that names a key decides, for each direction by itself.
void KeyEventArgs::FindDirection(const OzrDisplayObjectBase& object) {
    int next = 0, previous = 0;
    for (const OzrDisplayObjectBase* each = &object; each; each = each->ParentDisplay()) {
        if (next <= 0) next = each->NextTabKey();
        if (previous <= 0) previous = each->PrevTabKey();
    }
    isFromProperty = navigationKey == next || navigationKey == previous;
    if (isFromProperty) {
        direction = navigationKey == next ? Next : Previous;
    } else if (virtualKey == plat::VK_TAB) {
        direction = shift ? Previous : Next;
    }
}
