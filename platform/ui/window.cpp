#include "platform/ui/window.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

bool RegisterClassEx(WNDCLASSEX windowClass) {
    Unbuilt(__func__);
}
ProcRef GetClassProc(std::string_view className) {
    Unbuilt(__func__);
}
HWND CreateWindowEx(DWORD exStyle, std::string_view className, TextView text, DWORD style, int x, int y,
                    int width, int height, HWND parent) {
    Unbuilt(__func__);
}
bool DestroyWindow(HWND window) {
    Unbuilt(__func__);
}
bool IsWindow(HWND window) {
    Unbuilt(__func__);
}
ProcRef SetWindowProc(HWND window, WNDPROC procedure) {
    Unbuilt(__func__);
}
ProcRef SetWindowProc(HWND window, ProcRef procedure) {
    Unbuilt(__func__);
}
LRESULT CallWindowProc(const ProcRef& procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    Unbuilt(__func__);
}
LRESULT DefWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    Unbuilt(__func__);
}
bool SetProp(HWND window, std::string_view name, void* value) {
    Unbuilt(__func__);
}
void* GetProp(HWND window, std::string_view name) {
    Unbuilt(__func__);
}
void RemoveProp(HWND window, std::string_view name) {
    Unbuilt(__func__);
}
std::shared_ptr<void> StateOf(HWND window, std::type_index type, std::shared_ptr<void> (*make)()) {
    Unbuilt(__func__);
}
std::string GetClassName(HWND window) {
    Unbuilt(__func__);
}
DWORD GetStyle(HWND window) {
    Unbuilt(__func__);
}
void SetStyle(HWND window, DWORD style) {
    Unbuilt(__func__);
}
DWORD GetExStyle(HWND window) {
    Unbuilt(__func__);
}
void SetExStyle(HWND window, DWORD exStyle) {
    Unbuilt(__func__);
}
UINT GetClassStyle(HWND window) {
    Unbuilt(__func__);
}
void SetClassStyle(HWND window, UINT style) {
    Unbuilt(__func__);
}
void MoveWindow(HWND window, int x, int y, int width, int height, bool repaint) {
    Unbuilt(__func__);
}
void SetWindowPos(HWND window, HWND after, int x, int y, int width, int height, UINT flags) {
    Unbuilt(__func__);
}
RECT GetWindowRect(HWND window) {
    Unbuilt(__func__);
}
RECT GetClientRect(HWND window) {
    Unbuilt(__func__);
}
POINT MapPoint(HWND from, HWND to, POINT point) {
    Unbuilt(__func__);
}
RECT MapRect(HWND from, HWND to, const RECT& rectangle) {
    Unbuilt(__func__);
}
void ShowWindow(HWND window, bool show) {
    Unbuilt(__func__);
}
bool IsWindowVisible(HWND window) {
    Unbuilt(__func__);
}
void EnableWindow(HWND window, bool on) {
    Unbuilt(__func__);
}
bool IsWindowEnabled(HWND window) {
    Unbuilt(__func__);
}
bool IsMaximized(HWND topLevel) {
    Unbuilt(__func__);
}
bool IsMinimized(HWND topLevel) {
    Unbuilt(__func__);
}
HWND GetParent(HWND window) {
    Unbuilt(__func__);
}
HWND GetTopLevel(HWND window) {
    Unbuilt(__func__);
}
std::vector<HWND> Children(HWND window) {
    Unbuilt(__func__);
}
void SetFocus(HWND window) {
    Unbuilt(__func__);
}
HWND GetFocus() {
    Unbuilt(__func__);
}
HWND GetActiveWindow() {
    Unbuilt(__func__);
}
HWND GetForegroundWindow() {
    Unbuilt(__func__);
}
void SetCapture(HWND window) {
    Unbuilt(__func__);
}
void ReleaseCapture() {
    Unbuilt(__func__);
}
HWND GetCapture() {
    Unbuilt(__func__);
}
void InvalidateRect(HWND window, const RECT* area, bool erase) {
    Unbuilt(__func__);
}
void InvalidateRgn(HWND window, HRGN area, bool erase) {
    Unbuilt(__func__);
}
void ValidateRect(HWND window, const RECT* area) {
    Unbuilt(__func__);
}
HRGN GetUpdateRgn(HWND window) {
    Unbuilt(__func__);
}
void UpdateWindow(HWND window) {
    Unbuilt(__func__);
}
void RedrawWindow(HWND window, const RECT* area, HRGN region, UINT flags) {
    Unbuilt(__func__);
}
void ScrollWindow(HWND window, int dx, int dy, bool moveChildren, bool invalidate, bool erase) {
    Unbuilt(__func__);
}
void SetWindowText(HWND window, TextView text) {
    Unbuilt(__func__);
}
Text GetWindowText(HWND window) {
    Unbuilt(__func__);
}
void SetTimer(HWND window, uintptr_t id, int milliseconds) {
    Unbuilt(__func__);
}
void KillTimer(HWND window, uintptr_t id) {
    Unbuilt(__func__);
}

} // namespace plat
