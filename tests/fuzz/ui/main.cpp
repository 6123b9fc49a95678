// Does to windows what no program should, also from inside their handlers; the sanitizers see what breaks.
#include "platform/ui/controls/controls.h"
#include "platform/ui/drawing/gdi.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message.h"
#include "platform/ui/window/testinput.h"
#include "tests/fuzz/fuzzer_qt.h"

#include <QApplication>
#include <QDialog>
#include <QTimer>
#include <random>

using namespace plat;

namespace {

constexpr int stepsInRound = 400, deepest = 6;
constexpr size_t mostWindows = 60;

std::string_view choices;
std::mt19937 numbers; // when the choices are used up
std::vector<HWND> windows;
int depth = 0;

int Below(int limit) {
    if (choices.size() >= 2) {
        const int choice = static_cast<uint8_t>(choices[0]) + 256 * static_cast<uint8_t>(choices[1]);
        choices.remove_prefix(2);
        return choice % limit;
    }
    return static_cast<int>(numbers() % static_cast<unsigned>(limit));
}
HWND AnyWindow() {
    return windows.empty() ? HWND{} : windows[static_cast<size_t>(Below(int(windows.size())))];
}
void ForgetDead() {
    std::erase_if(windows, [](HWND window) { return !IsWindow(window); });
}

void Step();

void MakeWindow(HWND parent, DWORD style) {
    if (windows.size() >= mostWindows) return;
    constexpr const char* classes[] = {"Wild", "Wild",    "Wild",     "BUTTON",
                                       "EDIT", "LISTBOX", "COMBOBOX", "SysTabControl32"};
    const char* name = style & WS_CHILD ? classes[Below(int(std::size(classes)))] : "Wild";
    if (name != classes[0]) style |= static_cast<DWORD>(Below(0x10000)) | Below(4) * WS_HSCROLL;
    const HWND made = CreateWindowEx(Below(2) * WS_EX_CLIENTEDGE, name, u"text", style, Below(200),
                                     Below(200), Below(300), Below(300), parent);
    if (made) windows.push_back(made);
}

void OpenDialog(HWND owner) {
    QDialog dialog;
    QTimer end;
    QObject::connect(&end, &QTimer::timeout, &dialog, [&dialog] {
        dialog.show(); // a handler may have closed it before its loop began
        dialog.accept();
    });
    end.start(20);
    OnNextModal([](QWidget*) { Step(); });
    RunModal(dialog, owner);
}

void ChangeWindow(HWND window) {
    switch (Below(11)) {
    case 0: DestroyWindow(window); return ForgetDead();
    case 1: return MoveWindow(window, Below(200), Below(200), Below(200), Below(200), Below(2));
    case 2: return SetFocus(window);
    case 3: return ShowWindow(window, Below(2));
    case 4: return EnableWindow(window, Below(3));
    case 5: return InvalidateRect(window, nullptr, Below(2));
    case 6: return UpdateWindow(window);
    case 7: return ScrollWindow(window, Below(40) - 20, Below(40) - 20, Below(2), Below(2), Below(2));
    case 8:
        return SetWindowPos(window, Below(2) ? AnyWindow() : HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    case 9: return SetStyle(window, GetStyle(window) ^ WS_BORDER);
    default: return SetTimer(window, 1, Below(5));
    }
}

// Each call reaches every class; those of other classes ignore it.
void UseControl(HWND window) {
    const int place = Below(12) - 2;
    const Text text(static_cast<size_t>(Below(40)), u"a\r\n\u3042"[Below(4)]);
    switch (Below(14)) {
    case 0: return SetWindowText(window, text);
    case 1: return Button_SetCheck(window, Below(2));
    case 2: return Edit_SetSel(window, place, Below(50) - 1);
    case 3: return Edit_LimitText(window, place);
    case 4: return Edit_SetRect(window, {place, place, Below(300), Below(300)});
    case 5: ListBox_InsertString(window, place, text); return;
    case 6: ListBox_DeleteString(window, place); return;
    case 7: ListBox_SetSel(window, Below(2), place); return;
    case 8: ComboBox_InsertString(window, place, text); return;
    case 9: ComboBox_SetCurSel(window, place); return;
    case 10: return ComboBox_ShowDropdown(window, Below(3));
    case 11: TabCtrl_InsertItem(window, place, text); return;
    case 12: TabCtrl_DeleteItem(window, place); return;
    default: SendMessage(window, Below(2) ? WM_VSCROLL : WM_HSCROLL, MAKEWPARAM(Below(9), Below(99)));
    }
}

void PressAnyKey(HWND window) {
    constexpr int keys[] = {'A',     VK_SPACE, VK_BACK, VK_DELETE, VK_RETURN, VK_ESCAPE, VK_F4,
                            VK_DOWN, VK_UP,    VK_END,  VK_HOME,   VK_NEXT,   'V',       'X'};
    SetFocus(window);
    PressKey(window, keys[Below(int(std::size(keys)))], Below(2), Below(3) == 0);
}

void RunEvents(HWND window) {
    switch (Below(6)) {
    case 0: return PumpMessages(0);
    case 1: return ClickAt(window, Below(50), Below(50));
    case 2: return PressAnyKey(window);
    case 3: return OpenDialog(window);
    case 4: return Compose(window, u"\u304B", Below(2) ? u"\u86FE" : u"");
    default:
        if (QWidget* widget = HostWidget(window)) widget->close();
    }
}

void Step() {
    const HWND window = AnyWindow();
    const int kind = Below(22);
    if (kind < 3) return MakeWindow(window, WS_CHILD | Below(2) * WS_VISIBLE);
    if (kind == 3)
        return MakeWindow(Below(2) ? window : HWND{}, WS_VISIBLE | (Below(3) ? WS_CAPTION : WS_POPUP));
    if (kind == 4) PostMessage(window, WM_USER);
    if (kind > 17 && depth < 2) return RunEvents(window);
    if (kind > 12) return UseControl(window);
    ChangeWindow(window);
}

LRESULT WildProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (depth < deepest && Below(5) == 0) {
        ++depth;
        Step();
        --depth;
    }
    if (message == WM_LBUTTONDOWN) SetCapture(window);
    if (message == WM_LBUTTONUP) ReleaseCapture();
    return DefWindowProc(window, message, wParam, lParam);
}

// The input's bytes are the choices of the first steps.
bool Survives(const std::string& input) {
    choices = input;
    numbers.seed(static_cast<unsigned>(std::hash<std::string>()(input)));
    MakeWindow({}, WS_CAPTION | WS_VISIBLE);
    SetPaintGate(AnyWindow(),
                 [asked = 0]() mutable { return ++asked % 3 ? std::make_shared<int>() : nullptr; });
    for (int i = 0; i < stepsInRound; ++i) Step();
    Settle(30);
    while (!windows.empty()) {
        DestroyWindow(windows.back());
        ForgetDead();
    }
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // too late when the program ends
    return true;
}

} // namespace

std::vector<FuzzCase> FuzzCases() {
    StartQtForFuzzing();
    RegisterClassEx({.style = CS_DBLCLKS, .lpfnWndProc = WildProc, .lpszClassName = "Wild"});
    return {{"windows", {"some first choices"}, {}, Survives, 20}};
}
