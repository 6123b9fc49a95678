#include "engine/core/value/ozr_exception.h"

#include "engine/core/object/context_services.h"

void OzrException::RaiseInContext(IOzrContext& context) const {
    constexpr int executionError = 105;
    const SourcePosition position = context.CurrentPosition();
    if (number_ != 0)
        context.Errors().SetErrorAt(package_, number_, position, {argument_});
    else
        context.Errors().SetErrorAt("OZR", executionError, position, {text_});
}
