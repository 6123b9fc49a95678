// A context and its user interface: messages, answers, events, and the synchronisation of views.
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/context/context_registry.h"
#include "engine/vm/context/ozr_context.h"

#include <poll.h>

using namespace std::chrono_literals;

bool OzrContext::PostShellMessage(std::unique_ptr<ShellMessage> message) {
    message->contextNumber = number_;
    message->generation = generation_;
    return shell_.PostShellMessage(std::move(message));
}

void OzrContext::RequireWorkFolder() {
    if (GetWorkFolder().empty()) shell_.MakeWorkFolder();
}

void OzrContext::PostStatus(int status, int phase, int value) {
    if (options != servesCache) PostShellMessage(std::make_unique<ShellStatus>(status, phase, value));
}

OzrContext::ScriptStatus::ScriptStatus(OzrContext& context)
    : context_(context), isFirst_(!context.Machine().HasFrame()) {
    if (isFirst_) context_.PostStatus(ShellStatus::Script, ShellStatus::Begin, 0);
}

OzrContext::ScriptStatus::~ScriptStatus() {
    if (isFirst_) context_.PostStatus(ShellStatus::Script, ShellStatus::End, 0);
}

OzrEventObject* OzrContext::NewEvent(OzrObject& target, int code) {
    return static_cast<OzrEventObject*>(objects_->CreateEventObject(&target, code));
}

bool OzrContext::PostEvent(OzrObject& event) {
    auto posted = OzrEventQueue::Event::Adopt(static_cast<OzrEventObject*>(&event));
    if (!IsVmRunning()) return true;
    const bool isDone = events_->Push(std::move(posted));
    vm_->Wake();
    return isDone;
}

void OzrContext::PostEvents(std::vector<OzrEventQueue::Event> events) {
    if (!IsVmRunning()) return;
    events_->PushAll(std::move(events));
    vm_->Wake();
}

bool OzrContext::WaitForShell(OzrObject& waiting, ShellMessage& message, ReplyHandler reply) {
    if (!vm_ || !vm_->Machine().HasFrame()) return false;
    const OzrEventObject* event = vm_->Machine().CurrentEvent();
    if (event && event->isSynchronous) {
        errors_->SetError("OZR", OzrErrors::DialogInDirectEvent);
        return false;
    }
    message.waiting = NodeRef<OzrObject>(&waiting);
    return vm_->Machine().WaitForShell(waiting, message, std::move(reply));
}

bool OzrContext::AskShell(OzrObject& waiting, std::unique_ptr<ShellMessage> message, ReplyHandler reply) {
    if (!IsOnVmThread() || !WaitForShell(waiting, *message, std::move(reply))) return false;
    PostShellMessage(std::move(message));
    OzrData ignored;
    return vm_->Machine().TakeAnswer(ignored);
}

void OzrContext::PostAnswer(std::unique_ptr<ShellMessage> message) {
    ContextRegistry::With(message->contextNumber, [&](OzrContext& context) {
        if (message->generation != context.generation_ || !context.IsVmRunning()) return;
        OzrObject& waiting = *message->waiting;
        OzrEventObject* answer = context.NewEvent(waiting, OzrEventObject::Answer);
        if (!answer) return;
        answer->message = std::move(message);
        context.PostEvent(*answer);
    });
}

// What a user types must not get lost, and must be there before the event that tells of it is handled.
void OzrContext::ChangeFromView(std::function<void()> change) {
    constexpr auto patience = 5ms;
    if (IsOnVmThread()) return change();
    if (!events_->HasChanges() && Lock(patience)) {
        change();
        Unlock();
        return;
    }
    events_->PushChange(std::move(change));
    vm_->Wake();
}

bool OzrContext::IsBusy() {
    constexpr auto patience = 120ms;
    if (!Lock(patience)) return true;
    const bool hasFrame = vm_ && vm_->Machine().HasFrame();
    Unlock();
    return hasFrame;
}

void OzrContext::RequestSync(OzrObject* display) {
    wantsSync_.store(true, std::memory_order_relaxed);
    if (display) display->MarkChanged();
    if (!IsOnVmThread() && vm_) vm_->Wake();
}

// Two, since bringing the views up to date may change further ones.
void OzrContext::PostSync() {
    if (!wantsSync_.exchange(false, std::memory_order_relaxed)) return;
    PostShellMessage(std::make_unique<ShellSync>(0));
    PostShellMessage(std::make_unique<ShellSync>(0));
}

bool OzrContext::SyncViews(OzrObject* tree) {
    constexpr auto patience = 100ms;
    if (!Lock(patience)) return RequestSync(), false;
    // Scripts that run or wait for a dialog hold on to objects that would go.
    const bool isBusy = vm_ && vm_->Machine().HasFrame();
    bool isDone = !isBusy;
    if (isBusy) {
        RequestSync();
    } else if (tree) {
        isDone = objects_->SyncViews(*tree);
    } else if (root_ && !isSyncing_) {
        isSyncing_ = true;
        if (root_->IsDeleted() && global_) objects_->DeleteObject(*global_);
        isDone = SyncGlobal(root_) && (!global_ || SyncGlobal(global_));
        isSyncing_ = false;
    }
    Unlock();
    if (vm_) vm_->Wake(); // to sweep what went
    return isDone;
}

// A deleted one is gone afterwards, with the count that this context held.
bool OzrContext::SyncGlobal(OzrObject*& object) {
    const bool goes = object->IsDeleted();
    if (!objects_->SyncViews(*object)) return false;
    if (goes) object = nullptr;
    return true;
}

namespace {

// A function on its way to the user-interface thread, and back.
struct InterfaceCall {
    enum class State { Waiting, Running, Done, Dropped };
    std::function<void()> function;
    std::atomic<State> state{State::Waiting};
    plat::StopSignal isDone;

    bool Take(State next) {
        State waiting = State::Waiting;
        return state.compare_exchange_strong(waiting, next);
    }
};

} // namespace

bool OzrContext::CallInterface(std::function<void()> function) {
    if (!vm_ || !vm_->IsOwnThread()) return function(), true;
    const auto call = std::make_shared<InterfaceCall>();
    call->function = std::move(function);
    const OzrVm::Lending lending(*vm_);
    // Also when the message is deleted without a call.
    std::shared_ptr<void> end(nullptr, [call](void*) { call->isDone.Set(); });
    PostShellMessage(std::make_unique<ShellCall>([call, end = std::move(end)] {
        if (!call->Take(InterfaceCall::State::Running)) return;
        call->function();
        call->state = InterfaceCall::State::Done;
    }));
    pollfd watched[] = {{call->isDone.Descriptor(), POLLIN, 0}, {vm_->Stopping().Descriptor(), POLLIN, 0}};
    while (poll(watched, 2, -1) < 0) {
    }
    if (call->Take(InterfaceCall::State::Dropped)) return false;
    while (!call->isDone.WaitFor(1h)) { // it runs already, with what lies on this stack
    }
    return call->state == InterfaceCall::State::Done;
}
