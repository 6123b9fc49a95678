#include "device/shell/script_timers.h"

#include "device/shell/script_activity.h"
#include "engine/display/input/input_events.h"
#include "engine/display/object/display_members.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/system/users_work.h"
#include "platform/ui/window/input_guard.h"

#include <QApplication>
#include <algorithm>

using namespace std::chrono_literals;

ScriptTimers::ScriptTimers(const ScriptActivity& activity) : activity_(activity) {
    clock_.setInterval(100ms);
    clock_.setTimerType(Qt::PreciseTimer);
    QObject::connect(&clock_, &QTimer::timeout, [this] { Tick(); });
}

void ScriptTimers::Attach(OzrContext* context) {
    Clear();
    context_ = context;
}

void ScriptTimers::Clear() {
    timers_.clear();
    clock_.stop();
}

void ScriptTimers::Set(NodeRef<OzrObject> object, int ticks) {
    if (generation_ != context_->Generation()) Clear();
    generation_ = context_->Generation();
    if (ticks <= 0) {
        timers_.erase(object.get());
        return;
    }
    Timer& timer = timers_[object.get()];
    timer = {std::move(object), ticks, 0, ++lastOrder_, timer.isUnderWay};
    if (!clock_.isActive()) clock_.start();
}

// A timer that is due stays so while a script runs, keys wait, or its last event has not been handled: its
// events neither pile up nor come between the keys of a code.
void ScriptTimers::Tick() {
    const plat::UsersWork work(false);
    if (timers_.empty() || generation_ != context_->Generation() || !context_->IsVmRunning()) return Clear();
    for (auto& [object, timer] : timers_) timer.ticks += timer.ticks < timer.interval;
    if (activity_.IsBusy() || !context_->Lock(5ms)) return;
    if (!context_->Machine().HasFrame()) RaiseDue();
    context_->Unlock();
}

void ScriptTimers::RaiseDue() {
    std::erase_if(timers_, [this](const auto& each) {
        const OzrNode* top = each.first->LivingTop();
        return !top || top != context_->Root();
    });
    const bool isSettled = activity_.IsSettled();
    std::vector<Timer*> due;
    if (!plat::AreKeysWaiting() || !QApplication::activeWindow()) // they wait until he is back
        for (auto& [object, timer] : timers_)
            if (timer.ticks == timer.interval && (isSettled || !*timer.isUnderWay)) due.push_back(&timer);
    std::ranges::sort(due, {}, &Timer::order);
    for (Timer* timer : due) Raise(*timer);
}

void ScriptTimers::Raise(Timer& timer) {
    NodeRef<OzrEventObject> event = NewEventFor(*timer.object, DisplayEvent::Timer);
    if (!event) return;
    timer.ticks = 0;
    *timer.isUnderWay = true;
    event->completion = [isUnderWay = timer.isUnderWay](OzrObject&, OzrEventObject&,
                                                        OzrEventObject::Phase phase) {
        if (phase == OzrEventObject::Phase::End) *isUnderWay = false;
    };
    PostEventObject(std::move(event));
}
