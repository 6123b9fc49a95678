// One bound property: an expression that runs again when something it read changes. Objects are remembered by
// path: a new object at the same path inherits what depends on it.
#pragma once

#include "engine/core/object/context_services.h"

#include <map>
#include <memory>
#include <unordered_map>

class OzrTrigger;
class OzrvmSymbolTable;

// Who reads what, by path in lower case.
class DependencyTable {
public:
    struct Reader {
        OzrTrigger* binding;
        int property; // AllProperties: any
    };
    void Add(const std::string& path, Reader reader);
    void Remove(const std::string& path, const OzrTrigger& binding);

    // Of this property; for all properties also of everything whose path begins alike.
    void ForEach(const std::string& path, int property, const std::function<void(OzrTrigger&)>& visit) const;
    // False: surely nobody reads the object. It takes its name only, not its path.
    bool MayBeRead(const OzrObject& object) const;

private:
    std::map<std::string, std::vector<Reader>> readers_;
    std::unordered_map<uint32_t, int> lastNames_; // how many paths end in a name, by its hash
};

std::string PathKey(const OzrObject& object);

class OzrTrigger {
public:
    OzrTrigger(OzrObject& owner, OzrObject& target, int property, OzrData code,
               std::shared_ptr<const OzrvmSymbolTable> symbols, std::string sourceUrl);
    ~OzrTrigger();
    OzrTrigger(const OzrTrigger&) = delete;
    OzrTrigger& operator=(const OzrTrigger&) = delete;

    // A value that the running expression reads. False, with an error pending, when it reads its own target.
    bool RecordDependency(const OzrData& value);
    bool AddDependency(OzrObject& object, int property);
    bool DependsOn(const std::string& pathKey, int wanted) const;
    void ForgetDependencies();

    // Keeps the table up to date from now on.
    void EnterInto(DependencyTable& table);

    OzrObject* const owner;
    OzrObject* const target;
    const int property;
    const std::string targetPath; // as a key
    const OzrData code;
    const std::shared_ptr<const OzrvmSymbolTable> symbols;
    const std::string sourceUrl;
    bool isComplete = true; // the last evaluation recorded everything it read
    bool isRunning = false; // after a change: nothing is recorded then
    int order = 0;          // of its making

private:
    struct Dependency {
        std::string path;
        int property;
    };
    bool Knows(std::string_view path, int dependency) const;
    void Add(std::string path, int dependency);

    std::vector<Dependency> dependencies_;
    DependencyTable* table_ = nullptr;
};
