#include "platform/ui/window/input_queue.h"

#include "platform/base/system/users_work.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/services/ime_turn.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/input_guard.h"
#include "platform/ui/window/window_tree.h"
#include "platform/ui/window/window_widget.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPointer>
#include <algorithm>
#include <set>
#include <utility>

namespace plat {

namespace {

constexpr int gateRetryMs = 10;

constexpr int releaseMs = 50; // from a key's release to its next repetition, at most

constexpr int guardRetryMs = 1, awayRetryMs = 50;

std::vector<InputQueue*> queues;
uint64_t lastNumber = 0;
Input lastPress;
std::weak_ptr<const void> pressedRow;

// A touch in the middle of a code waits until that has come whole. What the input method says is about keys
// before all that waits. And a fresh key is here a moment before Qt tells of the touch that came first.
bool GoesBefore(const Input& input, const Input& waiting) {
    // That may finish a word and still hand the key back, which Qt tells first.
    if (input.isAnswer) return !waiting.isAnswer || (input.kind == Input::InputMethod && waiting.IsKey());
    if (waiting.fresh)
        return input.kind == Input::InputMethod || (input.IsMouse() && input.stamp < waiting.stamp);
    return waiting.IsMouse() && (input.stroke == Stroke::Letter || input.kind == Input::KeyUp);
}

std::deque<Input>::iterator PlaceIn(std::deque<Input>& waiting, const Input& input) {
    auto place = waiting.end();
    while (place != waiting.begin() && GoesBefore(input, *std::prev(place))) --place;
    while (input.IsMouse() && place != waiting.end() && GoesBefore(*place, input)) ++place; // a code's rest
    return place;
}

// A held key goes up and down again for each repetition, which windows are not told.
bool HasNotBeenLetGo(const Input& release, const Input& next) {
    return release.kind == Input::KeyUp && next.stroke == Stroke::Held &&
           next.virtualKey == release.virtualKey;
}

// Each once, although a form and its dialogs have one in common.
std::set<InputGuard*> Guards() {
    std::set<InputGuard*> guards;
    for (const InputQueue* queue : queues) guards.insert(queue->Guard());
    guards.erase(nullptr);
    return guards;
}

// Until all is told that comes of the key before, or of this one. While another program has the keyboard, it
// composes nothing: letters for it wait until the user is back.
bool AwaitsInputMethod(const Input& next) {
    if (next.IsDesktop() || next.kind == Input::KeyUp || next.kind == Input::InputMethod) return false;
    const bool isLetter = next.fresh && !next.characters.empty() && next.characters[0] >= u' ';
    return KeyInInputMethod() || (isLetter && !QApplication::activeWindow() &&
                                  AnswerImeQuery(GetTopLevel(GetFocus()), Qt::ImEnabled).toBool());
}

std::unique_ptr<QKeyEvent> EventFor(const Input& key) {
    const bool isOfKeypad = key.virtualKey >= VK_NUMPAD0 && key.virtualKey <= VK_DIVIDE;
    return std::make_unique<QKeyEvent>(QEvent::KeyPress, QtKeyOf(key.virtualKey),
                                       isOfKeypad ? Qt::KeypadModifier : Qt::NoModifier,
                                       QString::fromStdU16String(key.characters));
}

} // namespace

InputQueue::InputQueue(WindowWidget& host) : host_(host) {
    queues.push_back(this);
    comeBack_.setSingleShot(true);
    comeBack_.callOnTimeout([this] { Deliver(); });
}

InputQueue::~InputQueue() {
    std::erase(queues, this);
}

InputGuard* InputQueue::Guard() const {
    for (WindowPtr window = FindWindow(host_.Top()); window; window = FindWindow(window->owner)) {
        if (window->host && window->host->guard) return window->host->guard;
    }
    return nullptr;
}

void InputQueue::Take(Input input) {
    const WindowPtr top = FindWindow(host_.Top());
    // A dialog has opened, and the desktop has not given it the keyboard yet.
    if (top && !IsUsable(*top) && (input.IsKey() || input.IsTyping())) {
        if (InputQueue* heir = FindHeir()) return heir->Take(std::move(input));
    }
    if (!top || (!input.IsDesktop() && !IsUsable(*top))) {
        if (input.IsTyping()) KeyboardRhythm().Drop(input.code);
        return;
    }
    const bool hasWaited = input.number != 0; // for the input method
    if (!hasWaited) input.number = ++lastNumber, input.heard = InputTime::Now();
    if (input.IsPress()) {
        input.pressed = WindowUnder(host_, input.place);
        input.touched = WindowUnder(host_, input.place, true);
        lastPress = input;
    }
    input.press = lastPress.number;
    input.sincePress = input.heard.MillisecondsAfter(lastPress.heard);
    if (input.kind == Input::KeyUp && input.isFromKeyboard && !input.fresh)
        input.release.setRemainingTime(releaseMs);
    if (InputGuard* guard = Guard(); guard && !hasWaited && !guard->Admits(input)) return;
    if (isGuardWaiting_ && input.kind == Input::Move) return;
    const auto added = waiting_.insert(PlaceIn(waiting_, input), std::move(input));
    if (watcher_) {
        const auto watcher = watcher_;
        watcher(Input(*added));
    } else if (added->IsDesktop() || waiting_.back().fresh) {
        ComeBackLater(0); // Qt is in the middle of changing windows, or of telling what came before that key
    } else if (!isGuardWaiting_) {
        Deliver();
    }
}

// Whether the first input may go on. Those that the guard refuses leave the queue.
bool InputQueue::PassesGuard() {
    InputGuard* guard = Guard();
    while (guard && !waiting_.empty()) {
        const Input next = waiting_.front();
        const InputGuard::Verdict verdict =
            AwaitsInputMethod(next) ? InputGuard::Verdict::Wait : guard->Judge(next);
        if (verdict == InputGuard::Verdict::Wait) {
            isGuardWaiting_ = true;
            ComeBackLater(next.fresh && !QApplication::activeWindow() ? awayRetryMs : guardRetryMs);
            return false;
        }
        if (verdict == InputGuard::Verdict::Deliver || waiting_.empty()) break;
        waiting_.pop_front();
    }
    return !waiting_.empty();
}

// Each input leaves the queue before its handler runs: a nested loop inside the handler goes on with the
// next.
void InputQueue::Deliver() {
    const QPointer<WindowWidget> alive(&host_);
    const WindowWidget::InUse use(host_);
    isGuardWaiting_ = false;
    while (alive && !watcher_ && PassesGuard()) {
        const int held =
            waiting_.size() == 1 ? static_cast<int>(waiting_.front().release.remainingTime()) : 0;
        if (held > 0) return ComeBackLater(held);
        const GatePass pass(host_.Top());
        if (!pass) {
            std::erase_if(waiting_, [](const Input& input) { return input.kind == Input::Move; });
            if (!waiting_.empty()) ComeBackLater(gateRetryMs);
            return;
        }
        if (waiting_.empty()) return; // the gate's function ran events
        const Input next = std::move(waiting_.front());
        waiting_.pop_front();
        if (!waiting_.empty() && HasNotBeenLetGo(next, waiting_.front())) continue;
        if (next.fresh) {
            SendThroughInputMethod(host_, next);
            continue;
        }
        const UsersWork work(next.kind != Input::Move);
        if (next.IsPress()) pressedRow = next.row;
        if (InputGuard* guard = Guard()) guard->OnDelivering(next);
        DispatchInput(host_, next);
    }
}

void InputQueue::ComeBackLater(int milliseconds) {
    if (!comeBack_.isActive() || comeBack_.remainingTime() > milliseconds) comeBack_.start(milliseconds);
}

void InputQueue::HoldBack(std::function<void(const Input&)> watcher) {
    watcher_ = std::move(watcher);
    const std::deque<Input> before = waiting_;
    for (const Input& input : before) watcher_(input);
}

void InputQueue::GoOn() {
    watcher_ = nullptr;
    if (!waiting_.empty())
        ComeBackLater(0); // unless the handler that held it back is itself one of Deliver's
}

const Input* InputQueue::NextKey() const {
    const auto found = std::ranges::find_if(waiting_, [](const Input& input) {
        return input.IsTyping() || (input.IsMouse() && input.kind != Input::Move);
    });
    return found == waiting_.end() || !found->IsTyping() ? nullptr : &*found;
}

Text InputQueue::RestOf(const Input& key) const {
    Text rest;
    for (const Input& each : waiting_)
        if (each.code == key.code && each.number != key.number) rest += each.characters;
    return rest;
}

const Input* InputQueue::FirstKey() const {
    const auto found = std::ranges::find_if(waiting_, &Input::IsTyping);
    return found == waiting_.end() ? nullptr : &*found;
}

std::vector<std::shared_ptr<const QInputMethodEvent>> InputQueue::TakeRestOfComposition() {
    std::vector<std::shared_ptr<const QInputMethodEvent>> rest;
    for (auto at = waiting_.begin(); at != waiting_.end();) {
        if (at->kind != Input::InputMethod) {
            ++at;
            continue;
        }
        rest.push_back(at->composition);
        at = waiting_.erase(at);
        if (rest.back()->preeditString().isEmpty()) break;
    }
    return rest;
}

std::vector<std::shared_ptr<const QInputMethodEvent>> TakeRestOfComposition(HWND topLevel) {
    WindowWidget* host = HostOf(topLevel);
    return host ? host->Queue().TakeRestOfComposition()
                : std::vector<std::shared_ptr<const QInputMethodEvent>>();
}

std::vector<Input> InputQueue::TakeKeys() {
    std::vector<Input> keys;
    const auto tap = std::ranges::find_if(waiting_, &Input::IsPress);
    std::copy_if(waiting_.begin(), tap, std::back_inserter(keys),
                 [](const Input& input) { return input.kind == Input::KeyDown; });
    DropKeys();
    return keys;
}

// One that was let go would hold up what follows it, such as the loss of the focus to a box.
void InputQueue::DropKeys() {
    std::erase_if(waiting_, [](const Input& input) { return input.IsKey() || input.IsTyping(); });
}

// Of the windows of one guard, only the topmost is enabled.
InputQueue* InputQueue::FindHeir() const {
    const InputGuard* guard = Guard();
    const auto found = std::ranges::find_if(queues, [&](const InputQueue* each) {
        const WindowPtr top = FindWindow(each->host_.Top());
        return guard && each->Guard() == guard && !top->isDying && IsUsable(*top) && IsShown(*top) &&
               each->host_.windowType() != Qt::Popup;
    });
    return found == queues.end() ? nullptr : *found;
}

bool InputQueue::HasPress() const {
    return std::ranges::any_of(waiting_, &Input::IsPress);
}

void InputQueue::DropPresses() {
    std::erase_if(waiting_, [](const Input& input) { return input.IsPress(); });
}

WindowWidget* InputQueue::HandOverKeys() {
    const std::deque<Input> left = std::exchange(waiting_, {});
    InputQueue* heir = FindHeir();
    if (!heir) return nullptr;
    std::ranges::copy_if(left, std::back_inserter(heir->waiting_),
                         [](const Input& input) { return input.IsKey() || input.IsTyping(); });
    heir->ComeBackLater(0);
    return &heir->host_;
}

void SetInputGuard(HWND topLevel, InputGuard* guard) {
    if (WindowWidget* host = HostOf(topLevel)) host->guard = guard;
}

HWND WindowTouchedNow(const Input& press) {
    WindowWidget* host = HostOf(press.touched);
    return host ? WindowUnder(*host, press.place, true) : HWND();
}

std::weak_ptr<const void> PressedRow() {
    return pressedRow;
}

bool HasInputQueue(const QWidget& widget) {
    return dynamic_cast<const WindowWidget*>(&widget) != nullptr;
}

uint64_t NextWaitingCode() {
    if (const Input* key = KeyInInputMethod()) return key->code;
    for (const InputQueue* queue : queues)
        if (const Input* key = queue->NextKey()) return key->code;
    return 0;
}

Text WaitingRest(const Input& key) {
    Text rest;
    for (const InputQueue* queue : queues) rest += queue->RestOf(key);
    return rest;
}

bool AreKeysWaiting() {
    return KeyInInputMethod() || std::ranges::any_of(queues, &InputQueue::FirstKey);
}

bool IsInputWaiting() {
    return KeyInInputMethod() || !std::ranges::all_of(queues, &InputQueue::IsEmpty);
}

// With the letters that have not come yet.
void DropWaitingKeys() {
    if (AreKeysWaiting()) KeyboardRhythm().Drop(KeyboardRhythm().Code());
    for (InputQueue* queue : queues) queue->DropKeys();
}

void HandKeysOver(QWidget& box) {
    std::vector<Input> keys;
    for (InputQueue* queue : queues) std::ranges::move(queue->TakeKeys(), std::back_inserter(keys));
    const auto type = [&box, keys = std::move(keys)] {
        if (IsBlockedByModal(box)) return; // by a question that has come at the same time
        for (const InputQueue* queue : queues)
            if (InputGuard* guard = queue->Guard()) guard->OnKeysHandedOver();
        for (const Input& key : keys) {
            if (!box.isVisible()) return; // the one before has closed it
            const std::unique_ptr<QKeyEvent> event = EventFor(key);
            QApplication::sendEvent(box.focusWidget() ? box.focusWidget() : &box, event.get());
        }
    };
    QMetaObject::invokeMethod(&box, type, Qt::QueuedConnection); // once it shows
}

void InterruptInput(bool isBox) {
    LeaveInputMethodBelow();
    const bool hasGoneOn = AreKeysWaiting() || std::ranges::any_of(queues, &InputQueue::HasPress);
    for (InputQueue* queue : queues) queue->DropPresses();
    for (InputGuard* guard : Guards()) guard->OnInterrupted(isBox, hasGoneOn);
}

void ResumeInput(bool wasBox) {
    for (InputGuard* guard : Guards()) guard->OnResumed(wasBox);
}

} // namespace plat
