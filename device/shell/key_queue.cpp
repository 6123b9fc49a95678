#include "device/shell/key_queue.h"

#include "engine/vm/context/ozr_context.h"
#include "platform/ui/window/input.h"
#include "platform/ui/window/window.h"

#include <QAbstractButton>
#include <QCalendarWidget>
#include <QCoreApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QWidget>

using plat::Input;

namespace {

// Milliseconds
constexpr int longestGapInCode = 50, longestGapInTyping = 400, shortestHold = 180;
constexpr int cursorWatchInterval = 50, restWatchInterval = 10;

bool IsPress(const Input& input) {
    return input.kind == Input::Press || input.kind == Input::DoubleClick;
}

// Arrows and Tab only lead to it.
bool IsAnswer(const Input& input, const QWidget& widget) {
    const bool isText = !input.characters.empty() && input.virtualKey != plat::VK_TAB;
    return isText && (qobject_cast<const QAbstractButton*>(&widget) || qobject_cast<const QMenu*>(&widget) ||
                      qobject_cast<const QCalendarWidget*>(widget.parentWidget()));
}

} // namespace

// Negative for a key that was on its way already at a moment that was moved.
int64_t KeyQueue::Moment::MillisecondsAfter(const Moment& earlier) const {
    if (stamp && earlier.stamp) return static_cast<int32_t>(stamp - earlier.stamp);
    return std::chrono::duration_cast<std::chrono::milliseconds>(heard - earlier.heard).count();
}

KeyQueue::Moment KeyQueue::Moment::MovedToNow() const {
    return Now(stamp ? stamp + static_cast<uint64_t>(Now(0).MillisecondsAfter(*this)) : 0);
}

KeyQueue::KeyQueue(const ScriptActivity& activity) : activity_(activity) {
    connect(&cursorWatch_, &QTimer::timeout, this, [this] {
        if (activity_.IsBusy()) return;
        cursorWatch_.stop();
        if (onCursorFree) onCursorFree();
    });
    connect(&restWatch_, &QTimer::timeout, this, [this] {
        activity_.AwaitSettled() ? restWatch_.stop() : restWatch_.setInterval(restWatchInterval);
    });
}

void KeyQueue::Attach(OzrContext* context) {
    context_ = context;
    if (context) generation_ = context->Generation();
}

// True: another application has started, for which the waiting keys were not meant.
bool KeyQueue::FollowApplication() {
    const bool isAnother = generation_ != context_->Generation();
    if (isAnother) {
        generation_ = context_->Generation();
        plat::DropWaitingKeys();
        isStarting_ = dropsCode_ = true;
        isWaitingForRest_ = false;
    }
    return isAnother;
}

void KeyQueue::OnViewsFollowing() {
    FollowApplication();
    if (!activity_.IsInScript()) isStarting_ = false;
}

bool KeyQueue::Admits(const Input& input) {
    FollowApplication();
    if (IsPress(input) && activity_.IsBusy()) return ShowWaitCursor(), false;
    if (input.kind == Input::KeyUp) lastRelease_ = Moment::Now(input.stamp);
    if (!input.IsTyping()) return true;
    if (pressingKey_ && !activity_.IsSettled()) lastToRefuse_ = input.number;
    newestInput_ = input.number;
    return AdmitsKey(input);
}

bool KeyQueue::AdmitsKey(const Input& input) {
    const Moment now = Moment::Now(input.stamp);
    // The beginning of a code has gone to the box, or got lost while that closed.
    if (std::exchange(wasForBox_, false)) {
        dropsCode_ = isFromElsewhere_ = true;
        QCoreApplication::instance()->removeEventFilter(this);
    }
    if (IsHeldKey(input, now)) {
        lastKey_ = now;
        dropsCode_ = false;
        // The next form may have a button for that key, too.
        const bool hasLeftPage = page_ && !plat::IsWindowVisible(page_) && !input.characters.empty();
        if (pressingKey_ || hasLeftPage) return false;
        return !isFromElsewhere_ && !plat::AreKeysWaiting() && !activity_.IsBusy();
    }
    if (!ContinuesCode(now)) dropsCode_ = activity_.IsBusy() && !isStarting_;
    if (dropsCode_ && activity_.IsBusy()) ShowWaitCursor();
    return !dropsCode_;
}

// A held key goes up and down again in the same moment, but so does the "00" of a reader, and Qt's word for
// it is not to be relied on. What tells them apart is how long the key was down before.
bool KeyQueue::IsHeldKey(const Input& input, const Moment& now) {
    const bool isSameKey = std::exchange(lastKeyCode_, input.virtualKey) == input.virtualKey;
    const int sameMoment = input.stamp ? 1 : 20; // as this thread hears of it
    const bool isAtOnce = input.isRepeat || now.MillisecondsAfter(lastRelease_) <= sameMoment;
    isRepeating_ =
        isSameKey && isAtOnce && (isRepeating_ || now.MillisecondsAfter(lastPress_) >= shortestHold);
    isFromElsewhere_ &= isRepeating_;
    lastPress_ = now;
    return isRepeating_;
}

bool KeyQueue::ContinuesCode(const Moment& now) {
    const bool isClose = now.MillisecondsAfter(std::exchange(lastKey_, now)) <= longestGap_;
    if (!isClose) longestGap_ = longestGapInCode;
    return isClose;
}

KeyQueue::Verdict KeyQueue::Judge(const Input& input) {
    if (FollowApplication()) return Verdict::Wait; // the queue is another one now
    if (IsPress(input)) return JudgePress();
    // What a script asks for comes before the focus that a closing box gives back.
    if (input.kind == Input::GotFocus) return IsAtRest() ? Verdict::Deliver : Verdict::Wait;
    if (!input.IsKey() && !input.IsTyping()) return Verdict::Deliver;
    if (PressesAgain(input)) return Verdict::Drop;
    return IsAtRest() ? Verdict::Deliver : Verdict::Wait;
}

// A script that sends itself events without end never rests, and the key that is to stop it must get through.
bool KeyQueue::IsAtRest() {
    constexpr auto longestWait = std::chrono::seconds(2);
    constexpr uint64_t mostScripts = 100;
    const auto now = ScriptActivity::Clock::now();
    if (!std::exchange(isWaitingForRest_, true)) {
        waitsSince_ = now;
        scriptsBefore_ = activity_.CountScripts();
    }
    const bool isEndless =
        now - waitsSince_ > longestWait && activity_.CountScripts() - scriptsBefore_ > mostScripts;
    return isEndless || activity_.AwaitSettled();
}

// A click after a click need not wait for the views, so that a double click on a button is one Touch. In a
// grid the rows may have moved since.
KeyQueue::Verdict KeyQueue::JudgePress() {
    if (activity_.IsBusy()) {
        isWaitingForRest_ = false;
        ShowWaitCursor();
        return Verdict::Drop;
    }
    const bool isReady = pressAwaitsRest_ ? IsAtRest() : !activity_.IsInScript();
    return isReady ? Verdict::Deliver : Verdict::Wait;
}

bool KeyQueue::PressesAgain(const Input& input) const {
    return input.kind == Input::KeyDown && pressingKey_ && input.virtualKey == pressingKey_ &&
           input.number <= lastToRefuse_;
}

void KeyQueue::OnDelivering(const Input& input) {
    isWaitingForRest_ = false;
    if (input.kind != Input::Move) restWatch_.start(0);
    if (!input.IsTyping() && !IsPress(input)) return;
    pressAwaitsRest_ = input.IsTyping();
    deliveredKey_ = input.IsTyping() ? input.virtualKey : 0;
    if (!isRepeating_) page_ = plat::GetParent(plat::GetFocus());
    pressingKey_ = 0;
}

void KeyQueue::OnButtonPressed() {
    pressingKey_ = deliveredKey_;
    lastToRefuse_ = newestInput_;
}

// On a busy machine this thread hears late of the next letter.
bool KeyQueue::IsCodeUnderWay() const {
    constexpr int lateness = 100;
    return plat::AreKeysWaiting() ||
           Moment::Now(0).MillisecondsAfter(lastKey_) <= longestGapInCode + lateness;
}

void KeyQueue::OnPlaceTaken() {
    if (restWatch_.isActive()) return;
    longestGap_ = longestGapInTyping;
    dropsCode_ = true;
}

// Neither the rest of a code that is just being read nor a key that is held must answer what opens. Nor must
// the words and taps of somebody who goes on working when a timer or a server's answer has opened it.
void KeyQueue::OnInterrupted() {
    const bool comesUnasked = activity_.IsInScript() && !restWatch_.isActive();
    longestGap_ = comesUnasked ? longestGapInTyping : longestGapInCode;
    tapsCountFrom_ =
        ScriptActivity::Clock::now() + std::chrono::milliseconds(comesUnasked ? longestGapInTyping : 0);
    isWaitingForRest_ = false;
    dropsCode_ = isFromElsewhere_ = true;
    pressedBox_ = nullptr;
    QCoreApplication::instance()->installEventFilter(this);
}

// Nor must the second of two quick taps, or press what lies below the box that the first one has closed.
bool KeyQueue::MissesItsBox(const QWidget& widget, QEvent::Type type) {
    const QWidget* box = plat::HasInputQueue(widget) ? nullptr : widget.window();
    if (type == QEvent::MouseButtonPress) {
        if (box && ScriptActivity::Clock::now() < tapsCountFrom_) return true;
        pressedBox_ = box;
    }
    return type == QEvent::MouseButtonDblClick && box != pressedBox_;
}

// Boxes and menus are Qt's own, and get their keys past the queue. Only a keyboard gives scan codes.
bool KeyQueue::eventFilter(QObject* watched, QEvent* event) {
    if (!watched->isWidgetType()) return false;
    auto* widget = static_cast<QWidget*>(watched);
    if (MissesItsBox(*widget, event->type())) return true;
    // Qt keeps to itself the keys that come before the desktop has given the new window the keyboard.
    const bool hasCutCode = wasForBox_ || (dropsCode_ && widget->windowType() == Qt::Dialog);
    if (event->type() == QEvent::WindowActivate && hasCutCode) lastKey_ = lastKey_.MovedToNow();
    if (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease) return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    if (!key.nativeScanCode() || plat::HasInputQueue(*widget)) return false;
    const Input input = plat::ReadKey(key);
    if (input.kind == Input::KeyUp) return lastRelease_ = Moment::Now(input.stamp), false;
    const Moment now = Moment::Now(input.stamp);
    if (IsHeldKey(input, now) && isFromElsewhere_) return true;
    // A code that is read now must not answer either: nobody presses buttons so quickly.
    dropsCode_ = ContinuesCode(now) && (dropsCode_ || IsAnswer(input, *widget));
    wasForBox_ = !dropsCode_;
    return dropsCode_;
}

void KeyQueue::ShowWaitCursor() {
    plat::SetCursor(plat::LoadCursor(plat::CursorKind::Wait));
    cursorWatch_.start(cursorWatchInterval);
}
