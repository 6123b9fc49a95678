#include "device/shell/device_shell.h"

#include "device/external/invoker_link.h"
#include "device/frame/input_panel.h"
#include "device/frame/main_frame.h"
#include "device/root/device_settings.h"
#include "device/root/ozr_root_wnd.h"
#include "device/root/system_values.h"
#include "device/shell/script_timers.h"
#include "engine/display/input/input_events.h"
#include "platform/base/system/users_work.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/services/system.h"
#include "platform/ui/window/host.h"
#include "platform/ui/window/message.h"
#include "platform/ui/window/message_words.h"

using namespace std::chrono_literals;

namespace {

constexpr plat::UINT messageWaits = 4024;
constexpr char shellProperty[] = "__Yox3View__";

} // namespace

DeviceShell::DeviceShell(MainFrame& frame, const DeviceTexts& texts, DeviceSettings& settings,
                         IShellListener& listener, const ProxySwitch& proxy)
    : frame_(frame),
      texts_(texts),
      settings_(settings),
      listener_(listener),
      dialogFrameSize_(DeviceSettings::MachineSwitch(u"DLGFRAMESIZE")
                           .value_or(plat::GetSystemMetrics(plat::SM_CXDLGFRAME))),
      sessions_(DeviceHttpSettings(proxy, state.usesSystemProxy)),
      records_(forms_),
      panel_(std::make_unique<InputPanel>(frame, [this] { return FocusedSipMode(); })) {
    state.usesSystemProxy = proxy.value != "*";
    frame_.onPlaced = [this] { ExecuteNext(); };
    forms_.startOfTab = [this](bool isForward) { return records_.StartOfTab(isForward); };
    forms_.onSipMode = [this](int mode) { panel_->SetSipMode(mode); };
    requestClock_.setSingleShot(true);
    requestClock_.setTimerType(Qt::PreciseTimer);
    requestClock_.callOnTimeout([this] { sessions_.CloseConnections(); });
}

DeviceShell::~DeviceShell() {
    Detach();
}

void DeviceShell::Attach(OzrContext& context) {
    context_ = &context;
    view_ = frame_.View();
    const plat::RECT client = plat::GetClientRect(view_);
    viewSize_ = {client.Width(), client.Height()};
    plat::SetProp(view_, shellProperty, this);
    plat::SetWindowProc(view_, ViewEntry);
    plat::SetPaintGate(view_, [this] { return OpenGate(5ms); });
    forms_.Attach(context, view_, [this] { return IsIdle(); });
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
    RefuseAll();
}

// The way of messages

std::deque<DeviceShell::Posted> DeviceShell::TakeMessages() {
    const std::lock_guard guard(mutex_);
    return std::exchange(messages_, {});
}

// Nothing waits for ever: what the view cannot take any more is answered at once.
void DeviceShell::RefuseAll() {
    {
        const std::lock_guard guard(mutex_);
        isOpen_ = false;
    }
    for (Posted& each : TakeMessages()) Refuse(std::move(each.message));
}

// The messages stay in here, window messages only tell of them: a window that dies first loses none, and one
// whose queue is full takes them with the next.
bool DeviceShell::PostShellMessage(std::unique_ptr<ShellMessage> message) {
    // It ends the program, whichever application starts, runs or leaves: no change between them drops it.
    if (message->kind == ShellMessageKind::Exit)
        return QMetaObject::invokeMethod(&frame_, [this] { listener_.End(); }, Qt::QueuedConnection);
    forms_.Notice(*message);
    plat::UsersWork::Cause cause =
        message->kind == ShellMessageKind::Sync ? forms_.CauseOfViews() : plat::UsersWork::Now();
    {
        const std::lock_guard guard(mutex_);
        if (isOpen_) {
            messages_.push_back({std::move(message), std::move(cause)});
            if (plat::PostMessage(view_, messageWaits)) wakes_++;
            return true;
        }
    }
    Refuse(std::move(message));
    return false;
}

void DeviceShell::Post(std::function<void()> work) {
    context_->PostShellMessage(std::make_unique<ShellCall>(std::move(work)));
}

// The script may need this thread to get any further.
void DeviceShell::WaitForRun(OzrRun& run) {
    while (!run.IsOver()) plat::PumpMessages(5);
}

bool DeviceShell::IsIdle() const {
    const OzrVm* vm = context_ ? context_->Vm() : nullptr;
    if (isLeaving_ || (vm && !vm->IsIdle())) return false;
    const std::lock_guard guard(mutex_);
    return messages_.empty();
}

// It may open a window, or take away the field that is being typed into. Views that follow a timer also show
// what the user's script has done since that was posted.
bool DeviceShell::HasToWait(Posted& next) {
    using enum ShellMessageKind;
    const ShellMessageKind kind = next.message->kind;
    const bool changesPlaces = kind != Status && kind != Timer && kind != Watch;
    if (kind == Sync && !next.cause) next.cause = forms_.CauseOfViews();
    const plat::UsersWork work(next.cause);
    if (!changesPlaces || !forms_.HoldsUnasked()) return false;
    constexpr auto lookAgain = 3ms;
    QTimer::singleShot(lookAgain, &frame_, [this] { ExecuteNext(); });
    return true;
}

// One message for each wake, so that dialogs find the others still waiting; those without a wake go along.
// Dialogs stand where the frame does, so all of it waits for that.
void DeviceShell::ExecuteNext() {
    if (!frame_.IsPlaced()) return;
    for (;;) {
        Posted next;
        {
            const std::lock_guard guard(mutex_);
            if (messages_.empty() || HasToWait(messages_.front())) return;
            next = std::move(messages_.front());
            messages_.pop_front();
        }
        const plat::UsersWork work(next.cause);
        Execute(std::move(next.message));
        const std::lock_guard guard(mutex_);
        executed_.notify_all();
        if (messages_.size() <= wakes_) return;
    }
}

// What is not the user's work can wait for longer, such as for the end of a code.
void DeviceShell::AwaitUsersViews() {
    constexpr auto longest = 200ms;
    if (!forms_.CauseOfViews()) return;
    context_->PostSync();
    std::unique_lock guard(mutex_);
    executed_.wait_for(guard, longest, [this] { return messages_.empty(); });
}

// From one application to the next. The machine is stopped.

void DeviceShell::EndLeaving() {
    TakeMessages();
    OnMachineEnded();
    frame_.SetActivity(activity_);
    isLeaving_ = false;
}

std::string DeviceShell::GetBannerText() {
    return productTitle + (' ' + ProductVersionText('.'));
}

// A program that has died, or was cut off in the middle of a call, is not the next application's fault.
void DeviceShell::OnCleanup() {
    records_.Clear();
    if (invoker_ && invoker_->HasEnded()) invoker_.reset();
}

const std::shared_ptr<InvokerLink>& DeviceShell::Invoker() {
    if (!invoker_) invoker_ = std::make_shared<InvokerLink>(programFolder + "/invoker");
    return invoker_;
}

// Forms and their focus

void DeviceShell::PushForm(OzrDisplayObjectBase& form) {
    if (&form == context_->Root()) root_ = static_cast<OzrRootWnd*>(&form);
    records_.PushForm(form);
}

void DeviceShell::PopForm(OzrDisplayObjectBase& form) {
    if (&form == root_) root_ = nullptr;
    records_.PopForm(form);
}

void DeviceShell::OnObjectHiding(OzrObject& object) {
    records_.OnControlReleased(static_cast<OzrDisplayObjectBase&>(object));
}

// The script that asks for it waits, and has let go of the lock. A timer that saves does not end the word
// that an input method is putting together: it would be cut into letters.
NodeRef<OzrObject> DeviceShell::CommitFocusedInput() {
    const OzrContext::Locked locked(*context_);
    if (!plat::UsersWork::IsNow() && !plat::GetComposition(plat::GetFocus()).text.empty()) return {};
    auto* control = static_cast<OzrDisplayObjectBase*>(records_.FocusedControl());
    if (!control || !control->IsCreated() || !control->IsTextInput()) return {};
    const OzrData former = control->ValueOf(PropertyId::Value);
    control->TakeInput();
    return NodeRef<OzrObject>(control->ValueOf(PropertyId::Value).IsEqual(former) ? nullptr : control);
}

int DeviceShell::FocusedSipMode() {
    static const NameKey modeName("IMEMode");
    const std::shared_ptr<void> pass = OpenGate(100ms);
    auto* control = pass ? static_cast<OzrDisplayObjectBase*>(records_.FocusedControl()) : nullptr;
    const OzrPropertyEntry* mode = control ? control->Class().FindProperty(modeName) : nullptr;
    return mode ? control->IntegerOf(mode->id) : 0;
}

bool DeviceShell::RaiseRootEvent(int code, std::initializer_list<std::pair<const char*, int>> values) {
    if (!root_ || !context_->IsVmRunning()) return false;
    NodeRef<OzrEventObject> event = NewEventFor(*root_, code);
    for (const auto& [name, value] : values) AddEventValue(event, name, value);
    return PostEventObject(std::move(event));
}

bool DeviceShell::FinishInput() {
    const std::shared_ptr<void> pass = OpenGate(100ms);
    if (!pass) return false;
    plat::FinishComposition(plat::GetFocus());
    std::weak_ptr<const bool> entry;
    {
        const plat::UsersWork work(true); // who closes a window has ended what he types
        entry = plat::UsersWork::Now();
        CommitFocusedInput();
    }
    return !entry.expired(); // events keep it, and wait for the lock
}

bool DeviceShell::HearsClose() {
    if (const std::shared_ptr<void> pass = root_ ? OpenGate(100ms) : nullptr)
        hearsClose_ = root_->HearsClose();
    return root_ && hearsClose_;
}

// The frame and its view

plat::RECT DeviceShell::DialogScreen() const {
    return frame_.PlaceOnScreen();
}

bool DeviceShell::HasDesktopFrames() const {
    return !frame_.FillsScreen();
}

DialogPlace DeviceShell::PlaceForDialogs() const {
    return {texts_, records_.Windows().empty() ? view_ : records_.Windows().back(), frame_.FillsScreen()};
}

void DeviceShell::ShowBars(int bars) {
    state.bars = bars;
    frame_.ShowBars(bars);
}

void DeviceShell::FollowIndicator() {
    frame_.SetIndicatorSigns(static_cast<unsigned>(state.indicatorSigns));
}

// The context's lock, as long as the result lives; null: a script keeps it.
std::shared_ptr<void> DeviceShell::OpenGate(std::chrono::milliseconds patience) {
    if (!context_->Lock(patience)) return nullptr;
    return {context_, [](void* context) { static_cast<OzrContext*>(context)->Unlock(); }};
}

bool DeviceShell::EraseView(plat::HDC dc) const {
    if (!dc) return false;
    const int number = root_ ? root_->IntegerOf(DisplayId::BgColor) : 0;
    plat::FillRect(dc, plat::GetClientRect(view_),
                   number > 0 ? root_->Palette().Brush(number - 1)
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
        barsHeight_ = frame_.BarsHeight();
        context_->RequestSync();
        return 0;
    case plat::WM_DESTROY: RefuseAll(); break;
    default: break;
    }
    return plat::DefWindowProc(window, message, wParam, lParam);
}
