// The timers of SetTimer: one for each object, in ticks of a tenth of a second.
#pragma once

#include "engine/core/object/ozr_object.h"

#include <QTimer>
#include <unordered_map>

class OzrContext;
class ScriptActivity;

class ScriptTimers {
public:
    explicit ScriptTimers(const ScriptActivity& activity);

    void Attach(OzrContext* context);               // null: none any more; ends all timers
    void Set(NodeRef<OzrObject> object, int ticks); // 0 and less: none
    void Clear();
    size_t Count() const { return timers_.size(); }

    void Tick(); // comes by itself while there are timers

private:
    struct Timer {
        NodeRef<OzrObject> object;
        int interval = 0, ticks = 0;
        uint64_t order = 0; // in which they were set
        std::shared_ptr<std::atomic<bool>> isUnderWay = std::make_shared<std::atomic<bool>>(false);
    };
    void RaiseDue();
    void Raise(Timer& timer);

    const ScriptActivity& activity_;
    OzrContext* context_ = nullptr;
    std::unordered_map<const OzrObject*, Timer> timers_;
    uint64_t lastOrder_ = 0;
    uint32_t generation_ = 0; // of the application that has set them
    QTimer clock_;
};
