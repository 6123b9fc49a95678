// The living contexts by number. Answers of the user interface find their way back through it, however late
// they come.
#pragma once

#include <cstdint>
#include <functional>

class OzrContext;

namespace ContextRegistry {

uint32_t Enter(OzrContext& context); // gives it a number that no other context gets
void Leave(uint32_t number);

// The context cannot go while the function runs. False: it is gone already.
bool With(uint32_t number, const std::function<void(OzrContext&)>& function);

} // namespace ContextRegistry
