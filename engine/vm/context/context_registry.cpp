#include "engine/vm/context/context_registry.h"

#include <mutex>
#include <unordered_map>

namespace {

struct Registry {
    std::mutex mutex;
    std::unordered_map<uint32_t, OzrContext*> contexts;
    uint32_t last = 0;
};

Registry& TheRegistry() {
    static Registry registry;
    return registry;
}

} // namespace

uint32_t ContextRegistry::Enter(OzrContext& context) {
    Registry& registry = TheRegistry();
    const std::lock_guard guard(registry.mutex);
    registry.contexts.emplace(++registry.last, &context);
    return registry.last;
}

void ContextRegistry::Leave(uint32_t number) {
    Registry& registry = TheRegistry();
    const std::lock_guard guard(registry.mutex);
    registry.contexts.erase(number);
}

bool ContextRegistry::With(uint32_t number, const std::function<void(OzrContext&)>& function) {
    Registry& registry = TheRegistry();
    const std::lock_guard guard(registry.mutex);
    const auto found = registry.contexts.find(number);
    if (found == registry.contexts.end()) return false;
    function(*found->second);
    return true;
}
