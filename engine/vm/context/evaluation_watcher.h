// For a shell that tells where in a text that a script has evaluated an error lies.
#pragma once

#include "engine/core/object/context_services.h"

struct FailedEvaluation {
    std::string text;
    SourcePosition caller;
    SourcePosition error;
};

class IEvaluationWatcher {
public:
    virtual ~IEvaluationWatcher() = default;
    virtual void
    OnFailed(FailedEvaluation evaluation) = 0; // on the machine's thread; the innermost comes first
};
