// The keyboard on the screen: the system's, or one that a library of the user's brings.
#pragma once

#include "platform/base/system/library.h"

#include <QObject>
#include <functional>
#include <optional>

#include <array>
#include <mutex>

class QWidget;

// A mode has its word in the upper half: bits 0 to 3 name an input method or an extension, 4 to 7 are the
// extension's sub-mode, 12 to 15 the action. The lower half is the extension's parameter.
class InputPanel : public QObject {
public:
    // The function tells the mode of the control that has the focus.
    InputPanel(QWidget& view, std::function<int()> focusedMode);

    void SetSipMode(int mode);

    // Both for any thread. The number of the error in the set "PKG", or 0.
    int AddExtension(int index, std::shared_ptr<plat::Library> library);
    void FreeSipExtensions();

private:
    std::optional<int> CallExtension(const char* name, int mode, bool isOn);
    void ApplySipMode(int mode);
    void OnSipChange();

    QWidget& view_;
    const std::function<int()> focusedMode_;
    std::optional<bool> expected_; // what the panel is about to do because it was told to
    std::mutex mutex_;             // guards the extensions
    std::array<std::shared_ptr<plat::Library>, 16> extensions_;
};
