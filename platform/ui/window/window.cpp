// Classes, handles, making and destroying, procedures and what a window keeps.
#include "platform/ui/controls/controls.h"
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <algorithm>
#include <mutex>
#include <utility>

namespace plat {

namespace {

struct Slot {
    uint32_t generation = 1;
    WindowPtr window;
};

// Written on the UI thread only, so that thread reads it without the lock.
struct Table {
    std::mutex lock;
    std::vector<Slot> entries;
    std::vector<uint32_t> free;
    std::map<std::string, std::shared_ptr<const WindowClass>, std::less<>> classes;
};

// Never destroyed: widgets and threads can still ask for windows while the program ends.
Table& TheTable() {
    static Table& table = *new Table;
    return table;
}

const WindowPtr* SlotOf(const Table& table, HWND handle) {
    const auto place = static_cast<uint32_t>(handle.id);
    const auto generation = static_cast<uint32_t>(handle.id >> 32);
    if (place >= table.entries.size() || table.entries[place].generation != generation) return nullptr;
    return &table.entries[place].window;
}

std::shared_ptr<const WindowClass> FindClass(std::string_view name) {
    static const bool isReady = (RegisterSystemClasses(), true);
    (void)isReady;
    const auto& classes = TheTable().classes;
    const auto found = classes.find(name);
    return found == classes.end() ? nullptr : found->second;
}

void RemoveWindow(Window& window) {
    // Somebody may still hold the window while it handles a message, but nothing around it.
    if (window.parent) std::erase(window.parent->children, &window);
    for (Window* child : window.children) child->parent = nullptr;
    window.children.clear();
    window.parent = nullptr;
    window.host = nullptr;

    Table& table = TheTable();
    WindowPtr last; // goes after the lock
    std::lock_guard guard(table.lock);
    const auto place = static_cast<uint32_t>(window.handle.id);
    last = std::move(table.entries[place].window);
    ++table.entries[place].generation;
    table.free.push_back(place);
}

void Destroy(Window& window) {
    if (window.isDying) return;
    window.isDying = true;
    const HWND handle = window.handle;
    ReleaseInputOf(window);
    SendMessage(handle, WM_DESTROY);
    if (window.host) {
        for (HWND owned : window.host->OwnedWindows()) {
            if (const WindowPtr found = FindWindow(owned)) Destroy(*found);
        }
    }
    for (HWND child : Children(handle)) {
        if (const WindowPtr found = FindWindow(child)) Destroy(*found);
    }
    KillTimersOf(handle);
    if (window.host) window.host->LetGo();
    RemoveWindow(window);
}

} // namespace

WindowPtr FindWindow(HWND handle) {
    const WindowPtr* found = SlotOf(TheTable(), handle);
    return found ? *found : nullptr;
}

bool IsWindow(HWND window) {
    Table& table = TheTable();
    std::lock_guard guard(table.lock);
    return SlotOf(table, window) != nullptr;
}

bool IsInside(const Window* window, const Window& ancestor) {
    while (window && window != &ancestor) window = window->parent;
    return window != nullptr;
}

WindowPtr AddWindow(std::shared_ptr<const WindowClass> windowClass, DWORD style, DWORD exStyle,
                    Window* parent) {
    const auto window = std::make_shared<Window>();
    window->procedure = windowClass->procedure;
    window->windowClass = std::move(windowClass);
    window->style = style;
    window->exStyle = exStyle;
    window->parent = parent;
    if (parent) parent->children.push_back(window.get()); // below its older siblings

    Table& table = TheTable();
    std::lock_guard guard(table.lock);
    uint32_t place = static_cast<uint32_t>(table.entries.size());
    if (table.free.empty()) {
        table.entries.emplace_back();
    } else {
        place = table.free.back();
        table.free.pop_back();
    }
    table.entries[place].window = window;
    window->handle = HWND{static_cast<uint64_t>(table.entries[place].generation) << 32 | place};
    return window;
}

bool RegisterClassEx(WNDCLASSEX windowClass) {
    auto& classes = TheTable().classes;
    if (windowClass.lpszClassName.empty() || classes.contains(windowClass.lpszClassName)) return false;
    auto made = std::make_shared<WindowClass>();
    made->style = windowClass.style;
    made->procedure = std::make_shared<const WNDPROC>(
        windowClass.lpfnWndProc ? std::move(windowClass.lpfnWndProc) : WNDPROC(DefWindowProc));
    made->cursor = windowClass.hCursor;
    made->background = windowClass.hbrBackground;
    made->name = windowClass.lpszClassName;
    classes.emplace(std::move(windowClass.lpszClassName), std::move(made));
    return true;
}

ProcRef GetClassProc(std::string_view className) {
    const auto found = FindClass(className);
    return found ? found->procedure : nullptr;
}

HWND CreateWindowEx(DWORD exStyle, std::string_view className, TextView text, DWORD style, int x, int y,
                    int width, int height, HWND parent) {
    auto windowClass = FindClass(className);
    const WindowPtr above = FindWindow(parent);
    const bool isChild = (style & WS_CHILD) != 0;
    if (!windowClass || (parent && !above) || (isChild && !above) || (above && above->isDying)) return {};

    const WindowPtr window =
        AddWindow(std::move(windowClass), style, exStyle, isChild ? above.get() : nullptr);
    window->text = text;
    if (above) window->scrollBarSize = above->scrollBarSize;
    window->place = {x, y, x + std::max(width, 0), y + std::max(height, 0)};
    window->client = ClientInside(*window); // nobody is told of a size before WM_CREATE
    if (!isChild) {
        window->owner = above ? TopOf(*above).handle : HWND{};
        WindowWidget::CreateFor(*window);
    }
    UpdateClient(*window);
    SendMessage(window->handle, WM_CREATE);
    if (window->isDying) return {};
    if (window->Has(WS_VISIBLE)) {
        window->style &= ~WS_VISIBLE;
        ShowWindow(window->handle, true);
    }
    return window->handle;
}

bool DestroyWindow(HWND window) {
    const WindowPtr found = FindWindow(window);
    if (!found || found->isDying) return false;
    const bool isSeen = found->parent && IsShown(*found);
    const HWND parent = found->parent ? found->parent->handle : HWND{};
    const RECT place = found->place;
    Destroy(*found);
    if (const WindowPtr above = FindWindow(parent); above && isSeen) InvalidateUnder(*above, place);
    return true;
}

ProcRef SetWindowProc(HWND window, WNDPROC procedure) {
    return SetWindowProc(window, std::make_shared<const WNDPROC>(std::move(procedure)));
}

ProcRef SetWindowProc(HWND window, ProcRef procedure) {
    const WindowPtr found = FindWindow(window);
    return found && procedure ? std::exchange(found->procedure, std::move(procedure)) : nullptr;
}

LRESULT CallWindowProc(const ProcRef& procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const ProcRef held = procedure; // the call may replace the caller's copy
    return held && *held ? (*held)(window, message, wParam, lParam) : 0;
}

bool SetProp(HWND window, std::string_view name, void* value) {
    const WindowPtr found = FindWindow(window);
    if (found) found->properties.insert_or_assign(std::string(name), value);
    return found != nullptr;
}

void* GetProp(HWND window, std::string_view name) {
    const WindowPtr found = FindWindow(window);
    if (!found) return nullptr;
    const auto property = found->properties.find(name);
    return property == found->properties.end() ? nullptr : property->second;
}

void RemoveProp(HWND window, std::string_view name) {
    const WindowPtr found = FindWindow(window);
    if (!found) return;
    const auto property = found->properties.find(name);
    if (property != found->properties.end()) found->properties.erase(property);
}

std::shared_ptr<void> StateOf(HWND window, std::type_index type, std::shared_ptr<void> (*make)()) {
    const WindowPtr found = FindWindow(window);
    if (!found) return nullptr;
    std::shared_ptr<void>& state = found->states[type];
    if (!state) state = make();
    return state;
}

std::string GetClassName(HWND window) {
    const WindowPtr found = FindWindow(window);
    return found ? found->windowClass->name : std::string();
}

DWORD GetStyle(HWND window) {
    const WindowPtr found = FindWindow(window);
    return found ? found->style : 0;
}

void SetStyle(HWND window, DWORD style) {
    const WindowPtr found = FindWindow(window);
    if (!found) return;
    const DWORD kept = WS_VISIBLE | WS_DISABLED | WS_CHILD; // ShowWindow and EnableWindow change these
    found->style = (style & ~kept) | (found->style & kept);
    UpdateClient(*found);
    SendMessage(window, WM_STYLECHANGED);
}

DWORD GetExStyle(HWND window) {
    const WindowPtr found = FindWindow(window);
    return found ? found->exStyle : 0;
}

HWND GetParent(HWND window) {
    const WindowPtr found = FindWindow(window);
    if (!found) return {};
    return found->parent ? found->parent->handle : found->owner;
}

HWND GetTopLevel(HWND window) {
    const WindowPtr found = FindWindow(window);
    return found ? TopOf(*found).handle : HWND{};
}

std::vector<HWND> Children(HWND window) {
    std::vector<HWND> children;
    if (const WindowPtr found = FindWindow(window)) {
        for (const Window* child : found->children) children.push_back(child->handle);
    }
    return children;
}

void SetWindowText(HWND window, TextView text) {
    const Text copy(text);
    SendMessage(window, WM_SETTEXT, 0, reinterpret_cast<LPARAM>(&copy));
}

Text GetWindowText(HWND window) {
    Text text;
    SendMessage(window, WM_GETTEXT, 0, reinterpret_cast<LPARAM>(&text));
    return text;
}

} // namespace plat
