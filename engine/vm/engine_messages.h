// The engine's error texts in English.
#pragma once

#include "engine/core/context_services.h"

class EngineMessages : public IOzrMessages {
public:
    std::string Format(std::string_view catalogue, int code, MessageArguments arguments = {}) override;
};
