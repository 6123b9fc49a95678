// Property bindings: expressions that run again when something they read changes.
#pragma once

#include "engine/vm/events/ozr_trigger.h"

class OzrContext;

class OzrTriggerQueue : public IOzrBindings {
public:
    explicit OzrTriggerQueue(OzrContext& context) : context_(context) {}
    ~OzrTriggerQueue() override { DeleteAll(); }

    bool IsEmpty() const { return triggers_.empty(); }
    // False: no binding writes or reads the object.
    bool MayConcern(const OzrObject& object) const {
        return !IsEmpty() && (involved_.contains(&object) || table_.MayBeRead(object));
    }

    // Evaluates the binding, assigns its value, and keeps it. False: an error is pending.
    bool Bind(std::unique_ptr<OzrTrigger> binding);
    // What depends on the change runs at once, outside of any scope.
    bool RunChangesNow(OzrObject& object, int property);
    // Those of an object that leaves the tree, with everything in it.
    void RemoveBelow(const OzrObject& top);
    void DeleteAll();

    bool NotifyChange(OzrObject& object, int property) override;
    bool RemoveTriggers(OzrObject& object, int property) override;
    bool EvaluateAll(bool force) override;
    bool BeginChangeScope(ChangeScope& scope) override;
    bool EndChangeScope(ChangeScope& scope) override;
    void DropChangeScope(ChangeScope& scope) override;

private:
    using Schedule = std::vector<OzrTrigger*>;

    // While it lives, no scope is open.
    class OutsideScopes {
    public:
        explicit OutsideScopes(OzrTriggerQueue& queue)
            : queue_(queue), current_(std::exchange(queue.current_, nullptr)) {}
        ~OutsideScopes() { queue_.current_ = current_; }

    private:
        OzrTriggerQueue& queue_;
        ChangeScope* current_;
    };

    bool IsLive(const OzrObject* object) const;
    bool IsLive(const OzrTrigger& binding) const;
    void Collect(const OzrObject& object, int property, Schedule& schedule);
    Schedule ReadersOf(const std::string& path, int property) const;
    void Add(OzrTrigger& binding, Schedule& schedule);
    bool Order(Schedule& schedule);
    bool Flush(Schedule schedule);
    bool Run(OzrTrigger& binding);
    bool Evaluate(OzrTrigger& binding, OzrObject& self, OzrData& result);
    void Assign(OzrObject& target, const OzrTrigger& binding, const OzrData& value);
    bool AssignToElements(OzrTrigger& binding);
    void Remove(const std::function<bool(const OzrTrigger&)>& isMeant);
    std::shared_ptr<OzrTrigger> Hold(const OzrTrigger* binding) const;

    OzrContext& context_;
    DependencyTable table_;
    std::vector<std::shared_ptr<OzrTrigger>> triggers_;  // as they were made; held while they run
    std::unordered_map<const OzrObject*, int> involved_; // how often each is a target or an owner
    ChangeScope* current_ = nullptr;
    std::vector<Schedule*> running_; // their bindings may be removed meanwhile
    int lastOrder_ = 0;
};
