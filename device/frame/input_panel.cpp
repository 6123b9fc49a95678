#include "device/frame/input_panel.h"

#include "device/services/yox_library.h"
#include "engine/classes/errors/pkg_errors.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QWidget>
#include <functional>
#include <optional>
#include <utility>

namespace {

enum Action { Hide = 1, Show = 2 };

int ActionOf(int mode) {
    return mode >> 28 & 15;
}

size_t MethodOf(int mode) {
    return static_cast<size_t>(mode >> 16 & 15);
}

} // namespace

InputPanel::InputPanel(QWidget& view, std::function<int()> focusedMode)
    : view_(view), focusedMode_(std::move(focusedMode)) {
    connect(QGuiApplication::inputMethod(), &QInputMethod::visibleChanged, this, [this] { OnSipChange(); });
}

int InputPanel::AddExtension(int index, std::shared_ptr<plat::Library> library) {
    constexpr char versionName[] = "GetAPIVersion";
    YoxApiVersion* version = library->Find<YoxApiVersion>(versionName);
    if (!version) return PkgErrors::NoInputPlugin;
    const std::lock_guard guard(mutex_);
    for (const auto& loaded : extensions_) // a file is in memory only once
        if (loaded && loaded->Find<YoxApiVersion>(versionName) == version) return PkgErrors::PluginIsLoaded;
    if (const uint32_t number = version(); number != 1)
        return number > 0xFFFF ? PkgErrors::WrongPluginFormat : PkgErrors::WrongPluginVersion;
    extensions_.at(static_cast<size_t>(index)) = std::move(library);
    return 0;
}

void InputPanel::FreeSipExtensions() {
    const std::lock_guard guard(mutex_);
    extensions_ = {};
}

// None: the mode names no extension that has such a function.
std::optional<int> InputPanel::CallExtension(const char* name, int mode, bool isOn) {
    std::shared_ptr<plat::Library> library;
    {
        const std::lock_guard guard(mutex_);
        library = extensions_[MethodOf(mode)];
    }
    YoxPanelFunction* function = library ? library->Find<YoxPanelFunction>(name) : nullptr;
    if (!function) return {};
    return function(isOn, mode >> 20 & 15, mode & 0xFFFF, view_.window()->winId());
}

void InputPanel::SetSipMode(int mode) {
    if (CallExtension("SetSipMode", mode, ActionOf(mode) != Hide) != 1) ApplySipMode(mode);
}

// Which method the system's panel offers, and where it stands, is the desktop's business.
void InputPanel::ApplySipMode(int mode) {
    QInputMethod& panel = *QGuiApplication::inputMethod();
    const int action = ActionOf(mode);
    if ((action != Hide && action != Show) || panel.isVisible() == (action == Show)) return;
    expected_ = action == Show;
    panel.setVisible(*expected_);
}

void InputPanel::OnSipChange() {
    const bool isOn = QGuiApplication::inputMethod()->isVisible();
    if (std::exchange(expected_, {}) == isOn || !QGuiApplication::focusWindow()) return;
    CallExtension("OnSipChange", focusedMode_(), isOn);
}
