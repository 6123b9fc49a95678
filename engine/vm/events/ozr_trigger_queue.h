// Property bindings: expressions that run again when something they read changes.
#pragma once

#include "engine/vm/events/ozr_trigger.h"

class KeptNumbers;
class TriggerSchedule;

class OzrTriggerQueue : public IOzrBindings {
public:
    explicit OzrTriggerQueue(OzrContext& context);
    ~OzrTriggerQueue();

    bool IsEmpty() const { return triggers_.empty(); }
    // False: no binding writes or reads the object.
    bool MayConcern(const OzrObject& object) const { return !IsEmpty() && places_.MayKnow(object); }

    // Evaluates the expression, assigns its value, and keeps it for objects in the tree. False: an error is
    // pending, and everything is as it was.
    bool Bind(BoundExpression expression);
    // What a script writes follows nothing any more; on an array neither do its elements.
    void End(OzrObject& object, int property);
    // What depends on the change runs at once, outside of any scope.
    void RunChangesNow(const OzrObject& object, int property);
    void DeleteAll();
    // Those to which an argument of a function leads, when bindings read them; null: nobody has kept them.
    const KeptNumbers* NumbersOf(const OzrData& argument);

    void NotifyChange(OzrObject& object, int property) override;
    void NotifyAdded(OzrObject& object) override;
    void NotifyDeleted(OzrObject& object) override;
    void NotifyMoved(OzrObject& element) override;
    bool OpenScope() override;
    void CloseScope(bool runs) override;

private:
    using Trigger = std::shared_ptr<OzrTrigger>;

    bool IsLive(const OzrObject& object) const;
    Trigger Make(std::shared_ptr<const BoundExpression> expression, OzrObject& target);
    void Keep(const Trigger& trigger);
    void FollowNumber(const OzrObject& object);
    void ForgetNumbersOf(const OzrObject& deleted);
    void Inherit(OzrObject& element, TriggerSet& made);
    TriggerSet ReadersOf(const OzrObject& object, int property) const;
    TriggerSet SeekersOf(const OzrObject& object) const;
    void Wake(TriggerSet hits);
    void Run(const TriggerSet& hits);
    void RunNext(TriggerSchedule& schedule, OzrTrigger& trigger);
    bool Evaluate(OzrTrigger& trigger, OzrData& value, bool& readsAnew);
    bool FeedsItself(const OzrTrigger& trigger) const;
    bool Assign(OzrTrigger& trigger, const OzrData& value);

    OzrContext& context_;
    ReaderPlaces places_;
    std::unordered_map<const OzrObject*, std::vector<Trigger>> triggers_; // by target
    std::vector<TriggerSet> scopes_; // what changes have hit in each, the innermost last
    std::unordered_map<const OzrNode*, std::unique_ptr<KeptNumbers>> numbers_; // by array or member
    uint64_t lastNumber_ = 0;
    bool hasChanged_ = false; // something, since it was reset
};
