// The bindings that a change can reach, in the order in which they run: producers before those that read what
// they make. Where that leaves a choice, the one goes first that is found first when each is followed by its
// own readers.
#pragma once

#include "engine/vm/events/ozr_trigger.h"

#include <queue>

class TriggerSchedule {
public:
    // And a property's number, of what has items: they change when a binding sets it, which then tells
    // nobody. So who depends on that comes after the binding.
    static constexpr int whenBound = 0x8000;
    static void ForEachFollower(const ReaderPlaces& places, const OzrTrigger& producer,
                                const ReaderPlace::Visit& visit);

    TriggerSchedule(const ReaderPlaces& places, const TriggerSet& hits);

    OzrTrigger* Next(); // null: all have had their turn
    // Of the one that Next gave. A value that stays the same wakes nobody.
    void Finish(bool hasChanged);
    // Instead of Finish: false when it has read nothing that is still to come, else it gets another turn.
    bool Postpone();

    bool Contains(const OzrTrigger& trigger) const { return numbers_.contains(&trigger); }

private:
    struct Step {
        std::shared_ptr<OzrTrigger> trigger;
        size_t rank; // of all that share the expression
        std::vector<OzrTrigger*> readers;
        int awaited = 0; // producers
        bool isHit = false;
        bool isDone = false;
    };
    void MakeReady(size_t number) { ready_.emplace(steps_[number].rank, number); }
    Step& StepOf(const OzrTrigger* trigger) { return steps_[numbers_.at(trigger)]; }

    const ReaderPlaces& places_;
    std::vector<Step> steps_;
    std::unordered_map<const OzrTrigger*, size_t> numbers_;
    std::priority_queue<std::pair<size_t, size_t>, std::vector<std::pair<size_t, size_t>>, std::greater<>>
        ready_;
    size_t current_ = 0;
};
