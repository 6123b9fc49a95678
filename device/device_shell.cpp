#include "device/device_shell.h"

#include "device/ozr_root_wnd.h"
#include "platform/base/codepage.h"
#include "platform/ui/services/boxes.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/message.h"
#include "platform/ui/window/message_words.h"

using namespace std::chrono_literals;

namespace {

constexpr plat::UINT messageWaits = 4024;
constexpr char shellProperty[] = "__Yox3View__";

} // namespace

DeviceShell::~DeviceShell() {
    Detach();
}

void DeviceShell::Attach(OzrContext& context, plat::HWND view) {
    context_ = &context;
    view_ = view;
    const plat::RECT client = plat::GetClientRect(view);
    viewSize_ = {client.Width(), client.Height()};
    plat::SetProp(view, shellProperty, this);
    plat::SetWindowProc(view, ViewEntry);
    plat::SetPaintGate(view, [this] { return OpenGate(5ms); });
    forms_.Attach(context, view, [this] { return IsIdle(); });
    const std::lock_guard guard(mutex_);
    isOpen_ = true;
}

void DeviceShell::Detach() {
    if (plat::IsWindow(view_)) {
        plat::RemoveProp(view_, shellProperty);
        plat::SetPaintGate(view_, {});
    }
    forms_.Detach();
    view_ = {};
    focused_ = {};
    RefuseAll();
}

// Nothing waits for ever: what the view cannot take any more is answered at once.
void DeviceShell::RefuseAll() {
    std::deque<std::unique_ptr<ShellMessage>> left;
    {
        const std::lock_guard guard(mutex_);
        isOpen_ = false;
        left.swap(messages_);
    }
    for (auto& message : left) Refuse(std::move(message));
}

// The messages stay in here, window messages only tell of them: a window that dies first loses none, and one
// whose queue is full takes them with the next.
bool DeviceShell::PostShellMessage(std::unique_ptr<ShellMessage> message) {
    forms_.Notice(*message);
    {
        const std::lock_guard guard(mutex_);
        if (isOpen_) {
            messages_.push_back(std::move(message));
            if (plat::PostMessage(view_, messageWaits)) wakes_++;
            return true;
        }
    }
    Refuse(std::move(message));
    return false;
}

bool DeviceShell::IsIdle() const {
    const OzrVm* vm = context_ ? context_->Vm() : nullptr;
    if (vm && !vm->IsIdle()) return false;
    const std::lock_guard guard(mutex_);
    return messages_.empty();
}

// One message for each wake, so that dialogs find the others still waiting; those without a wake go along.
void DeviceShell::ExecuteNext() {
    for (;;) {
        std::unique_ptr<ShellMessage> message;
        {
            const std::lock_guard guard(mutex_);
            if (messages_.empty()) return;
            message = std::move(messages_.front());
            messages_.pop_front();
        }
        Execute(std::move(message));
        const std::lock_guard guard(mutex_);
        if (messages_.size() <= wakes_) return;
    }
}

void DeviceShell::Execute(std::unique_ptr<ShellMessage> message) {
    if (forms_.Execute(*message)) return Answer(std::move(message));
    switch (message->kind) {
    case ShellMessageKind::Sync: SyncViews(); break;
    case ShellMessageKind::Error: ShowError(static_cast<const ShellError&>(*message)); break;
    case ShellMessageKind::Call: static_cast<const ShellCall&>(*message).function(); break;
    case ShellMessageKind::Exit:
        if (onEnd) onEnd();
        break;
    default: return Refuse(std::move(message));
    }
    Answer(std::move(message)); // if somebody waits for it
}

// An error that no script handled ends the program.
void DeviceShell::ShowError(const ShellError& error) {
    plat::MessageBox(view_, plat::FromNarrow(error.text), u"yoxbrowser", plat::MB_OK | plat::MB_ICONSTOP);
    if (onEnd) onEnd();
}

// Painted before the lock goes back, so that a busy script cannot hide what it has changed.
void DeviceShell::SyncViews() {
    const auto pass = OpenGate(100ms);
    if (!pass) return context_->RequestSync();
    if (auto* root = static_cast<OzrRootWnd*>(context_->Root())) root->FollowView();
    context_->SyncViews();
    RestoreFocus();
    plat::PaintNow(view_);
}

// Without a focused control the first one that takes the focus gets it.
void DeviceShell::RestoreFocus() {
    OzrObject* root = context_->Root();
    if (GetWindowObject() || !root || !root->IsCreated() || root->IsDeleted()) return;
    if (OzrEventObject* event = context_->NewEvent(*root, OzrEventObject::FocusForward))
        context_->PostEvent(*event);
}

// It may have been deleted before it ever had a window.
OzrObject* DeviceShell::GetWindowObject() {
    return focused_ && !focused_->IsDeleted() ? focused_.get() : nullptr;
}

void DeviceShell::OnObjectHiding(OzrObject& object) {
    if (!focused_ || !focused_->IsBelow(object)) return;
    focused_ = {};
    const plat::HWND lost = static_cast<OzrDisplayObjectBase&>(object).GetWindowHandle();
    if (plat::GetFocus() && lost) plat::SetFocus(view_);
}

// The context's lock, as long as the result lives; null: a script keeps it.
std::shared_ptr<void> DeviceShell::OpenGate(std::chrono::milliseconds patience) {
    if (!context_->Lock(patience)) return nullptr;
    return {context_, [](void* context) { static_cast<OzrContext*>(context)->Unlock(); }};
}

bool DeviceShell::EraseView(plat::HDC dc) const {
    if (!dc) return false;
    auto* root = static_cast<OzrRootWnd*>(context_->Root());
    const int number = root ? root->BgColorNumber() : 0;
    plat::FillRect(dc, plat::GetClientRect(view_),
                   number > 0 ? root->Palette().Brush(number - 1)
                              : plat::GetSysColorBrush(plat::COLOR_WINDOW));
    return true;
}

// Whoever has put another procedure before this one may put it back after the shell has gone.
plat::LRESULT DeviceShell::ViewEntry(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                     plat::LPARAM lParam) {
    auto* shell = static_cast<DeviceShell*>(plat::GetProp(window, shellProperty));
    return shell ? shell->ViewProc(window, message, wParam, lParam)
                 : plat::DefWindowProc(window, message, wParam, lParam);
}

plat::LRESULT DeviceShell::ViewProc(plat::HWND window, plat::UINT message, plat::WPARAM wParam,
                                    plat::LPARAM lParam) {
    switch (message) {
    case messageWaits: {
        {
            const std::lock_guard guard(mutex_);
            wakes_--;
        }
        ExecuteNext();
        return 1;
    }
    case plat::WM_ERASEBKGND: return EraseView(plat::DcOf(wParam));
    case plat::WM_SIZE:
        viewSize_ = {plat::GetX(lParam), plat::GetY(lParam)};
        context_->RequestSync();
        return 0;
    case plat::WM_DESTROY: RefuseAll(); break;
    default: break;
    }
    return plat::DefWindowProc(window, message, wParam, lParam);
}
