#include "engine/core/value/ozr_exception.h"

#include "engine/core/object/context_services.h"
#include "engine/core/value/ozr_errors.h"

void OzrException::RaiseInContext(IOzrContext& context) const {
    const SourcePosition position = context.CurrentPosition();
    if (number_ != 0)
        context.Errors().SetErrorAt(package_, number_, position, {argument_});
    else
        context.Errors().SetErrorAt("OZR", OzrErrors::ExecutionFailed, position, {text_});
}
