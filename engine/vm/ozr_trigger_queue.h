// Property bindings: expressions that run again when something they read changes.
#pragma once

#include "engine/core/context_services.h"

#include <memory>

class OzrContext;
class OzrvmSymbolTable;

// One bound property. Objects are remembered by path: a new object at the same path inherits what depends on
// it.
class OzrTrigger {
public:
    OzrTrigger(OzrObject& owner, OzrObject& target, int property, OzrData code,
               std::shared_ptr<const OzrvmSymbolTable> symbols, std::string sourceUrl);

    // A value that the running expression reads. False, with an error pending, when it reads its own target.
    bool RecordDependency(const OzrData& value);
    bool AddDependency(OzrObject& object, int property);
    bool DependsOn(std::string_view path, int property) const;

    OzrObject* owner;
    OzrObject* target;
    int property;
    std::string targetPath;
    bool isComplete = true; // the last evaluation recorded everything it read
    bool isRunning = false;
    OzrData code;
    std::shared_ptr<const OzrvmSymbolTable> symbols;
    std::string sourceUrl;

private:
    struct Dependency {
        std::string path;
        int property;
    };
    std::vector<Dependency> dependencies_;
};

class OzrTriggerQueue : public IOzrBindings {
public:
    explicit OzrTriggerQueue(OzrContext& context);
    ~OzrTriggerQueue() override;

    bool IsEmpty() const { return triggers_.empty(); }

    bool Bind(std::unique_ptr<OzrTrigger> binding);
    bool RunChangesNow(OzrObject& object, int property);
    void DeleteAll();

    bool NotifyChange(OzrObject& object, int property) override;
    bool RemoveTriggers(OzrObject& object, int property) override;
    bool EvaluateAll(bool force) override;
    bool BeginChangeScope(ChangeScope& scope) override;
    bool EndChangeScope(ChangeScope& scope) override;
    void DropChangeScope(ChangeScope& scope) override;

private:
    OzrContext& context_;
    std::vector<std::unique_ptr<OzrTrigger>> triggers_;
    ChangeScope* current_ = nullptr;
};
