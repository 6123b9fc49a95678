// One bound property of one object, and what its expression read when it last ran.
#pragma once

#include "engine/vm/events/reader_places.h"

class OzrvmSymbolTable;

// What a script binds to a property. On an array, or a member of one, it is computed for each element.
struct BoundExpression {
    NodeRef<OzrObject> owner; // "this" to the script; an element has its counterpart
    NodeRef<OzrObject> target;
    int property;
    OzrData code;
    std::shared_ptr<const OzrvmSymbolTable> symbols;
    std::string sourceUrl;
    uint64_t number = 0; // of its making
};

class OzrTrigger : public std::enable_shared_from_this<OzrTrigger> {
public:
    OzrTrigger(ReaderPlaces& places, std::shared_ptr<const BoundExpression> expression, OzrObject& target,
               uint64_t number);
    ~OzrTrigger() { End(); }
    OzrTrigger(const OzrTrigger&) = delete;
    OzrTrigger& operator=(const OzrTrigger&) = delete;

    const BoundExpression& Expression() const { return *expression_; }
    const std::shared_ptr<const BoundExpression>& SharedExpression() const { return expression_; }
    OzrObject& Target() const { return *target_; }
    int Property() const { return expression_->property; }
    OzrObject& Self(); // the object that the expression runs for
    bool IsOlderThan(const OzrTrigger& other) const;

    // The running expression tells what it reads. An operator takes one value, a function may go on to
    // elements.
    void Read(const OzrData& value) { Read(value, 0); }
    void ReadArgument(const OzrData& value) { Read(value, Aspect::WithElements); }
    void ReadPosition(const OzrObject& array, int position);
    void SeekName(const OzrObject& object, const NameKey& name); // which the object does not have
    bool AddDependency(OzrObject& object, int property);         // always true

    // After each run what it has read counts, in place of what the run before had. True: something of it is
    // bound and was not read before, so that a circle may have come about.
    bool KeepReadings();
    void RestoreReadings();
    bool ReadsItself() const { return readsItself_; }

    void End(); // nothing wakes it any more
    bool HasEnded() const { return !place_; }

    bool isRunning = false; // after a change: nobody hears of its errors

private:
    struct Reading {
        ReaderPlace::Ref place;
        int aspect;
        bool operator==(const Reading&) const = default;
    };
    using Readings = std::vector<Reading>;
    void Read(const OzrData& value, int aspect);
    void Add(const OzrObject& object, int aspect);
    void Replace(Readings readings);

    ReaderPlaces& places_;
    const std::shared_ptr<const BoundExpression> expression_;
    const NodeRef<OzrObject> target_;
    const uint64_t number_;
    ReaderPlace::Ref place_; // of the target
    Readings readings_, former_, running_;
    bool readsItself_ = false;
};

// Bindings that something has hit, the oldest first.
struct TriggersByAge {
    bool operator()(const std::shared_ptr<OzrTrigger>& left, const std::shared_ptr<OzrTrigger>& right) const {
        return left->IsOlderThan(*right);
    }
};
using TriggerSet = std::set<std::shared_ptr<OzrTrigger>, TriggersByAge>;
