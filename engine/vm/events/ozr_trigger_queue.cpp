#include "engine/vm/events/ozr_trigger_queue.h"

#include "engine/core/object/object_walkers.h"
#include "engine/core/value/ozr_errors.h"
#include "engine/vm/context/ozr_context.h"
#include "engine/vm/events/kept_numbers.h"
#include "engine/vm/events/trigger_schedule.h"

#include <algorithm>

OzrTriggerQueue::OzrTriggerQueue(OzrContext& context) : context_(context), places_(context) {}

OzrTriggerQueue::~OzrTriggerQueue() = default;

// Whether the object hangs in the tree of the root or of the global object, and nothing around it is deleted.
bool OzrTriggerQueue::IsLive(const OzrObject& object) const {
    const OzrNode* top = object.LivingTop();
    return top && (top == context_.Root() || top == context_.Global());
}

OzrTriggerQueue::Trigger OzrTriggerQueue::Make(std::shared_ptr<const BoundExpression> expression,
                                               OzrObject& target) {
    return std::make_shared<OzrTrigger>(places_, std::move(expression), target, ++lastNumber_);
}

void OzrTriggerQueue::Keep(const Trigger& trigger) {
    triggers_[&trigger->Target()].push_back(trigger);
}

bool OzrTriggerQueue::Bind(BoundExpression bound) {
    bound.number = ++lastNumber_;
    const auto expression = std::make_shared<const BoundExpression>(std::move(bound));
    OzrObject& target = *expression->target;
    const bool isKept = IsLive(target) && IsLive(*expression->owner);
    TriggerSet made{Make(expression, target)};
    if (isKept)
        ForEachElement(target, [&](OzrObject& each) {
            if (!each.IsDeleted()) made.insert(Make(expression, each));
            return true;
        });
    OzrData value;
    bool readsAnew = false;
    for (const Trigger& each : made)
        if (!Evaluate(*each, value, readsAnew)) return false;
    if (!isKept) {
        OzrData property;
        property.SetReference(&target, ReferenceKind::Property, expression->property);
        return context_.Machine().Assign(property, value, true);
    }
    End(target, expression->property);
    for (const Trigger& each : made) Keep(each);
    Run(made);
    return true;
}

void OzrTriggerQueue::End(OzrObject& object, int property) {
    if (IsEmpty()) return;
    const auto end = [&](OzrObject& each) {
        const auto found = triggers_.find(&each);
        if (found == triggers_.end()) return true;
        std::erase_if(found->second, [&](const Trigger& trigger) {
            const bool isMeant = trigger->Property() == property;
            if (isMeant) trigger->End();
            return isMeant;
        });
        if (found->second.empty()) triggers_.erase(found);
        return true;
    };
    end(object);
    ForEachElement(object, end);
    if (IsEmpty()) numbers_.clear(); // nobody is told of changes any more
}

TriggerSet OzrTriggerQueue::ReadersOf(const OzrObject& object, int property) const {
    TriggerSet readers;
    places_.ForEachReader(object, property,
                          [&](OzrTrigger& reader) { readers.insert(reader.shared_from_this()); });
    return readers;
}

TriggerSet OzrTriggerQueue::SeekersOf(const OzrObject& object) const {
    TriggerSet seekers;
    places_.ForEachSeeker(object, [&](OzrTrigger& reader) { seekers.insert(reader.shared_from_this()); });
    return seekers;
}

void OzrTriggerQueue::NotifyChange(OzrObject& object, int property) {
    hasChanged_ = true;
    if (property == AllProperties)
        numbers_.clear();
    else
        FollowNumber(object);
    if (!scopes_.empty() && !IsEmpty()) Wake(ReadersOf(object, property));
}

const KeptNumbers* OzrTriggerQueue::NumbersOf(const OzrData& argument) {
    const OzrObject* const array = IsEmpty() ? nullptr : KeptNumbers::ArrayOf(argument);
    if (!array) return nullptr;
    auto known = numbers_.find(array);
    if (known == numbers_.end()) {
        ReaderPlace::Ref place = places_.At(*array);
        if (!place || place->readers.empty()) return nullptr;
        known = numbers_.emplace(array, std::make_unique<KeptNumbers>(*array, std::move(place))).first;
    }
    if (!known->second->IsWorthwhile()) return nullptr;
    if (known->second->Read()) return known->second.get();
    numbers_.erase(known);
    return nullptr;
}

void OzrTriggerQueue::FollowNumber(const OzrObject& object) {
    const auto kept = numbers_.empty() ? numbers_.end() : numbers_.find(object.ArrayOwner());
    if (kept == numbers_.end()) return;
    if (kept->second->HasReaders())
        kept->second->Follow(object);
    else
        numbers_.erase(kept);
}

void OzrTriggerQueue::ForgetNumbersOf(const OzrObject& deleted) {
    std::erase_if(numbers_, [&](const auto& each) { return IsEmpty() || each.second->EndsWith(deleted); });
    for (const auto& [array, kept] : numbers_) kept->Remove(deleted);
}

// A new element takes over what is bound on its array and that array's members.
void OzrTriggerQueue::Inherit(OzrObject& element, TriggerSet& made) {
    OzrObjectWalker walker(&element);
    while (OzrObject* each = walker.MoveNext()) {
        const auto known = triggers_.find(AsObject(each->ArrayOwner()));
        if (known == triggers_.end()) continue;
        const std::vector<Trigger> inherited = known->second;
        for (const Trigger& trigger : inherited)
            Keep(*made.insert(Make(trigger->SharedExpression(), *each)).first);
    }
}

namespace {

void TellParent(OzrTriggerQueue& bindings, const OzrObject& child) {
    if (OzrObject* parent = child.ParentObject()) bindings.NotifyChange(*parent, Aspect::Children);
}

} // namespace

void OzrTriggerQueue::NotifyAdded(OzrObject& object) {
    if (IsEmpty() || !IsLive(object)) return;
    for (const auto& [array, kept] : numbers_) kept->Add(object);
    TriggerSet hits = SeekersOf(object);
    if (object.Kind() == NodeKind::Element) Inherit(object, hits);
    if (object.Kind() == NodeKind::Template) // every element has got one
        ForEachElement(object, [&](OzrObject& each) {
            hits.merge(SeekersOf(each));
            return true;
        });
    Wake(std::move(hits));
    TellParent(*this, object);
}

void OzrTriggerQueue::NotifyDeleted(OzrObject& object) {
    if (IsEmpty()) return;
    OzrObjectWalker walker(&object);
    while (const OzrObject* each = walker.MoveNext()) {
        const auto found = triggers_.find(each);
        if (found == triggers_.end()) continue;
        for (const Trigger& trigger : found->second) trigger->End();
        triggers_.erase(found);
    }
    ForgetNumbersOf(object);
    Wake(SeekersOf(object));
    TellParent(*this, object);
}

void OzrTriggerQueue::NotifyMoved(OzrObject& element) {
    if (IsEmpty()) return;
    TriggerSet hits;
    places_.ForEachReaderOfOrder(element,
                                 [&](OzrTrigger& reader) { hits.insert(reader.shared_from_this()); });
    Wake(std::move(hits));
}

bool OzrTriggerQueue::OpenScope() {
    if (!context_.IsOnVmThread()) return false;
    scopes_.emplace_back();
    return true;
}

void OzrTriggerQueue::CloseScope(bool runs) {
    const TriggerSet hits = std::move(scopes_.back());
    scopes_.pop_back();
    if (runs) Run(hits);
}

void OzrTriggerQueue::DeleteAll() {
    for (const auto& [target, triggers] : triggers_)
        for (const Trigger& trigger : triggers) trigger->End();
    triggers_.clear();
    numbers_.clear();
}

void OzrTriggerQueue::Wake(TriggerSet hits) {
    if (!scopes_.empty())
        scopes_.back().merge(hits);
    else if (context_.IsOnVmThread())
        Run(hits);
}

void OzrTriggerQueue::RunChangesNow(const OzrObject& object, int property) {
    FollowNumber(object);
    if (!IsEmpty()) Run(ReadersOf(object, property));
}

namespace {

// What bindings do themselves hits no scope around them.
class OutsideScopes {
public:
    explicit OutsideScopes(std::vector<TriggerSet>& scopes)
        : scopes_(scopes), around_(std::exchange(scopes, {})) {}
    ~OutsideScopes() { scopes_ = std::move(around_); }
    OutsideScopes(const OutsideScopes&) = delete;
    OutsideScopes& operator=(const OutsideScopes&) = delete;

private:
    std::vector<TriggerSet>& scopes_;
    std::vector<TriggerSet> around_;
};

// An error that is pending around bindings is none of theirs: they neither see it nor take it away.
class ErrorAside {
public:
    explicit ErrorAside(OzrErrorReporter& errors) : errors_(errors) {
        if (errors.IsClear()) return;
        around_ = errors.Pending();
        errors.Clear();
    }
    ~ErrorAside() {
        if (around_.IsReference(ReferenceKind::Object)) errors_.SetException(*AsObject(around_.Node()));
    }
    ErrorAside(const ErrorAside&) = delete;
    ErrorAside& operator=(const ErrorAside&) = delete;

private:
    OzrErrorReporter& errors_;
    OzrData around_;
};

} // namespace

void OzrTriggerQueue::Run(const TriggerSet& hits) {
    if (hits.empty()) return;
    const OzrContext::ScriptStatus status(context_);
    const OutsideScopes outside(scopes_);
    const ErrorAside error(context_.Errors());
    TriggerSchedule schedule(places_, hits);
    while (OzrTrigger* next = schedule.Next()) {
        next->isRunning = true;
        RunNext(schedule, *next);
        next->isRunning = false;
    }
}

// One that fails leaves its target as it is.
void OzrTriggerQueue::RunNext(TriggerSchedule& schedule, OzrTrigger& trigger) {
    if (!IsLive(*trigger.Expression().owner)) trigger.End();
    if (trigger.HasEnded()) return schedule.Finish(false);
    OzrData value;
    bool readsAnew = false;
    const bool isDone = Evaluate(trigger, value, readsAnew);
    if (!isDone) context_.Errors().Dismiss();
    if (readsAnew && schedule.Postpone()) return;
    schedule.Finish(isDone && Assign(trigger, value));
}

// `readsAnew`: something that is itself bound.
bool OzrTriggerQueue::Evaluate(OzrTrigger& trigger, OzrData& value, bool& readsAnew) {
    RunRequest request;
    request.code = trigger.Expression().code;
    request.self.SetReference(&trigger.Self());
    request.symbols = trigger.Expression().symbols;
    request.position.url = trigger.Expression().sourceUrl;
    const bool isDone = context_.Machine().Run(request, value, &trigger);
    if (isDone) trigger.Read(value);
    readsAnew = trigger.KeepReadings();
    const bool isCircle = trigger.HasEnded() ? trigger.ReadsItself() : readsAnew && FeedsItself(trigger);
    if (!isCircle) return isDone;
    trigger.RestoreReadings();
    context_.Errors().SetError("OZR", OzrErrors::BindingReadsItself, {trigger.Target().GetPath()});
    return readsAnew = false;
}

bool OzrTriggerQueue::FeedsItself(const OzrTrigger& trigger) const {
    TriggerSet followers;
    TriggerSchedule::ForEachFollower(places_, trigger,
                                     [&](OzrTrigger& each) { followers.insert(each.shared_from_this()); });
    return TriggerSchedule(places_, followers).Contains(trigger);
}

// Whether anything has changed; objects tell so on the machine's thread alone. A value that the target
// refuses is no error of the change that led here.
bool OzrTriggerQueue::Assign(OzrTrigger& trigger, const OzrData& value) {
    OzrData property;
    property.SetReference(&trigger.Target(), ReferenceKind::Property, trigger.Property());
    hasChanged_ = !context_.IsOnVmThread();
    if (!context_.Machine().Assign(property, value, false)) context_.Errors().Dismiss();
    return hasChanged_;
}
