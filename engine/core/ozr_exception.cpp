#include "engine/core/ozr_exception.h"

#include "engine/core/context_services.h"

void OzrException::RaiseInContext(IOzrContext& context) const {
    context.Errors().SetErrorAt(package_, number_, context.CurrentPosition(), {argument_});
}
