#include "engine/vm/events/ozr_trigger_queue.h"

#include "engine/core/object/object_walkers.h"
#include "engine/vm/context/ozr_context.h"

#include <algorithm>

// Whether the object hangs in the tree of the root or of the global object, and nothing around it is deleted.
bool OzrTriggerQueue::IsLive(const OzrObject* object) const {
    for (; object; object = object->ParentObject()) {
        if (object->IsDeleted()) return false;
        if (!object->Parent()) return object == context_.Root() || object == context_.Global();
    }
    return false;
}

bool OzrTriggerQueue::IsLive(const OzrTrigger& binding) const {
    return IsLive(binding.target) && IsLive(binding.owner);
}

std::shared_ptr<OzrTrigger> OzrTriggerQueue::Hold(const OzrTrigger* binding) const {
    for (const auto& each : triggers_)
        if (each.get() == binding) return each;
    return nullptr;
}

bool OzrTriggerQueue::Evaluate(OzrTrigger& binding, OzrObject& self, OzrData& result) {
    RunRequest request;
    request.code = binding.code;
    request.self.SetReference(&self);
    request.symbols = binding.symbols;
    request.position.url = binding.sourceUrl;
    return context_.Machine().Run(request, result, &binding) &&
           (!result.IsReference() || binding.RecordDependency(result));
}

// A value that the property refuses is no error of the change that led here.
void OzrTriggerQueue::Assign(OzrObject& target, const OzrTrigger& binding, const OzrData& value) {
    OzrData property;
    property.SetReference(&target, ReferenceKind::Property, binding.property);
    if (!context_.Machine().Assign(property, value, false)) context_.Errors().Dismiss();
}

bool OzrTriggerQueue::AssignToElements(OzrTrigger& binding) {
    const auto walker = NewArrayWalker(*binding.target, binding.owner);
    if (!walker) return true;
    while (OzrObject* element = walker->MoveNext()) {
        OzrObject* self = walker->CurrentItem();
        if (!self) self = binding.owner;
        if (!IsLive(element) || !IsLive(self)) continue;
        OzrData value;
        if (!Evaluate(binding, *self, value)) return false;
        Assign(*element, binding, value);
    }
    return true;
}

bool OzrTriggerQueue::Bind(std::unique_ptr<OzrTrigger> made) {
    const std::shared_ptr<OzrTrigger> binding(std::move(made));
    OzrData value;
    if (!Evaluate(*binding, *binding->owner, value)) return false;
    binding->order = ++lastOrder_;
    binding->EnterInto(table_);
    triggers_.push_back(binding);
    for (const OzrObject* object : {binding->target, binding->owner}) involved_[object]++;
    const OutsideScopes outside(*this);
    Assign(*binding->target, *binding, value);
    if (AssignToElements(*binding) && RunChangesNow(*binding->target, binding->property)) return true;
    Remove([&](const OzrTrigger& each) { return &each == binding.get(); });
    return false;
}

void OzrTriggerQueue::Remove(const std::function<bool(const OzrTrigger&)>& isMeant) {
    const auto dropFrom = [&](Schedule& schedule) {
        for (OzrTrigger*& each : schedule)
            if (each && isMeant(*each)) each = nullptr;
    };
    for (ChangeScope* scope = current_; scope; scope = scope->enclosing) dropFrom(scope->hit);
    for (Schedule* each : running_) dropFrom(*each);
    std::vector<std::shared_ptr<OzrTrigger>>
        removed; // the values that they hold go when the list is whole again
    const auto kept = std::stable_partition(triggers_.begin(), triggers_.end(),
                                            [&](const auto& each) { return !isMeant(*each); });
    removed.assign(std::make_move_iterator(kept), std::make_move_iterator(triggers_.end()));
    triggers_.erase(kept, triggers_.end());
    for (const auto& each : removed) {
        each->ForgetDependencies();
        for (const OzrObject* object : {each->target, each->owner})
            if (--involved_[object] == 0) involved_.erase(object);
    }
}

bool OzrTriggerQueue::RemoveTriggers(OzrObject& object, int property) {
    if (!involved_.contains(&object)) return true;
    Remove([&](const OzrTrigger& each) {
        if (property == AllProperties) return each.target == &object || each.owner == &object;
        return each.target == &object && each.property == property;
    });
    return true;
}

void OzrTriggerQueue::RemoveBelow(const OzrObject& top) {
    Remove([&](const OzrTrigger& each) { return each.target->IsBelow(top) || each.owner->IsBelow(top); });
}

void OzrTriggerQueue::DeleteAll() {
    Remove([](const OzrTrigger&) { return true; });
}

// Finds anew what the expressions read; nothing is assigned.
bool OzrTriggerQueue::EvaluateAll(bool force) {
    const auto isComplete = [](const auto& binding) { return binding->isComplete; };
    if (!force && std::ranges::all_of(triggers_, isComplete)) return true;
    const auto triggers = triggers_;
    for (const auto& binding : triggers) {
        if ((!force && binding->isComplete) || !Hold(binding.get())) continue;
        binding->ForgetDependencies();
        binding->isComplete = true;
        OzrData value;
        if (!Evaluate(*binding, *binding->owner, value)) return false;
    }
    return true;
}

bool OzrTriggerQueue::BeginChangeScope(ChangeScope& scope) {
    if (!context_.IsOnVmThread()) return false;
    scope.enclosing = current_;
    scope.hit.clear();
    current_ = &scope;
    return true;
}

bool OzrTriggerQueue::EndChangeScope(ChangeScope& scope) {
    if (!context_.IsOnVmThread() || current_ != &scope) return false;
    if (scope.hit.empty()) return current_ = scope.enclosing, true;
    Schedule hit = std::move(scope.hit);
    scope.hit.clear();
    current_ = nullptr;
    const bool isDone = Flush(std::move(hit));
    current_ = scope.enclosing;
    return isDone;
}

void OzrTriggerQueue::DropChangeScope(ChangeScope& scope) {
    if (current_ == &scope) current_ = scope.enclosing;
}

bool OzrTriggerQueue::NotifyChange(OzrObject& object, int property) {
    if (current_ && !triggers_.empty()) Collect(object, property, current_->hit);
    return true;
}

void OzrTriggerQueue::Collect(const OzrObject& object, int property, Schedule& schedule) {
    if (triggers_.empty() || object.Name().empty() || !context_.Global()) return;
    if (property != AllProperties && !table_.MayBeRead(object)) return;
    const OzrNode* top = &object;
    while (top->Parent()) top = top->Parent();
    if (top != context_.Root() && top != context_.Global()) return;
    for (OzrTrigger* each : ReadersOf(PathKey(object), property)) Add(*each, schedule);
}

// As they were made: an expression that is evaluated anew comes last in the table.
OzrTriggerQueue::Schedule OzrTriggerQueue::ReadersOf(const std::string& path, int property) const {
    Schedule readers;
    table_.ForEach(path, property, [&](OzrTrigger& reader) { readers.push_back(&reader); });
    std::sort(readers.begin(), readers.end(),
              [](const OzrTrigger* left, const OzrTrigger* right) { return left->order < right->order; });
    return readers;
}

// With everything that depends on what the binding will change.
void OzrTriggerQueue::Add(OzrTrigger& binding, Schedule& schedule) {
    if (std::find(schedule.begin(), schedule.end(), &binding) != schedule.end()) return;
    schedule.push_back(&binding);
    for (OzrTrigger* each : ReadersOf(binding.targetPath, binding.property)) Add(*each, schedule);
}

// Producers before those that read what they make. Deleted objects keep their bindings until the views are
// synchronised; another object may stand at their path meanwhile.
bool OzrTriggerQueue::Order(Schedule& schedule) {
    std::erase_if(schedule, [this](const OzrTrigger* each) { return !each || !IsLive(*each); });
    Schedule ordered;
    const auto waits = [&](const OzrTrigger* binding) {
        return std::any_of(schedule.begin(), schedule.end(), [&](const OzrTrigger* producer) {
            return binding->DependsOn(producer->targetPath, producer->property);
        });
    };
    while (!schedule.empty()) {
        const auto next = std::find_if_not(schedule.begin(), schedule.end(), waits);
        if (next == schedule.end()) {
            context_.Errors().SetError("OZR", 354, {schedule.front()->target->GetPath()});
            return false;
        }
        ordered.push_back(*next);
        schedule.erase(next);
    }
    schedule = std::move(ordered);
    return true;
}

bool OzrTriggerQueue::Flush(Schedule schedule) {
    if (schedule.empty()) return true;
    const OzrContext::ScriptStatus status(context_);
    if (!Order(schedule)) return false;
    running_.push_back(&schedule);
    for (size_t i = 0; i < schedule.size(); i++) {
        const std::shared_ptr<OzrTrigger> binding = Hold(schedule[i]);
        if (!binding) continue;
        binding->isRunning = true;
        if (!Run(*binding)) context_.Errors().Dismiss();
        binding->isRunning = false;
    }
    running_.pop_back();
    return true;
}

bool OzrTriggerQueue::Run(OzrTrigger& binding) {
    if (!IsLive(binding)) return true;
    OzrData value;
    if (!Evaluate(binding, *binding.owner, value)) return false;
    Assign(*binding.target, binding, value);
    return AssignToElements(binding);
}

bool OzrTriggerQueue::RunChangesNow(OzrObject& object, int property) {
    const OutsideScopes outside(*this);
    Schedule schedule;
    Collect(object, property, schedule);
    return Flush(std::move(schedule));
}
