#include "engine/vm/events/trigger_schedule.h"

#include <algorithm>

void TriggerSchedule::ForEachFollower(const ReaderPlaces& places, const OzrTrigger& producer,
                                      const ReaderPlace::Visit& visit) {
    places.ForEachReader(producer.Target(), producer.Property(), visit);
    if (producer.Target().Class().item)
        places.ForEachReader(producer.Target(), whenBound + producer.Property(), visit);
}

TriggerSchedule::TriggerSchedule(const ReaderPlaces& places, const TriggerSet& hits) : places_(places) {
    std::unordered_map<const BoundExpression*, size_t> ranks;
    std::vector<OzrTrigger*> open; // a list instead of recursion: chains may be long
    for (auto each = hits.rbegin(); each != hits.rend(); ++each) open.push_back(each->get());
    while (!open.empty()) {
        OzrTrigger& next = *open.back();
        open.pop_back();
        if (!numbers_.try_emplace(&next, steps_.size()).second) continue;
        const size_t rank = ranks.try_emplace(&next.Expression(), steps_.size()).first->second;
        Step& step = steps_.emplace_back(next.shared_from_this(), rank);
        ForEachFollower(places, next, [&](OzrTrigger& reader) { step.readers.push_back(&reader); });
        std::ranges::sort(step.readers, [](const OzrTrigger* left, const OzrTrigger* right) {
            return left->IsOlderThan(*right);
        });
        const auto twice = std::ranges::unique(step.readers);
        step.readers.erase(twice.begin(), twice.end());
        open.insert(open.end(), step.readers.rbegin(), step.readers.rend());
    }
    for (const auto& each : hits) StepOf(each.get()).isHit = true;
    for (const Step& step : steps_)
        for (OzrTrigger* reader : step.readers) StepOf(reader).awaited++;
    for (size_t i = 0; i < steps_.size(); i++)
        if (steps_[i].awaited == 0) MakeReady(i);
}

OzrTrigger* TriggerSchedule::Next() {
    while (!ready_.empty()) {
        current_ = ready_.top().second;
        ready_.pop();
        if (steps_[current_].isHit) return steps_[current_].trigger.get();
        Finish(false);
    }
    return nullptr;
}

void TriggerSchedule::Finish(bool hasChanged) {
    steps_[current_].isDone = true;
    for (OzrTrigger* reader : steps_[current_].readers) {
        Step& next = StepOf(reader);
        next.isHit |= hasChanged;
        if (--next.awaited == 0) MakeReady(numbers_.at(reader));
    }
}

bool TriggerSchedule::Postpone() {
    OzrTrigger* const reader = steps_[current_].trigger.get();
    for (Step& producer : steps_) {
        if (producer.isDone || &producer == &steps_[current_]) continue;
        bool isRead = false;
        ForEachFollower(places_, *producer.trigger,
                        [&](const OzrTrigger& each) { isRead |= &each == reader; });
        if (!isRead || std::ranges::find(producer.readers, reader) != producer.readers.end()) continue;
        producer.readers.push_back(reader);
        steps_[current_].awaited++;
    }
    return steps_[current_].awaited > 0;
}
