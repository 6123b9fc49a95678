// Between the values of scripts and those of the program that holds external objects.
#pragma once

#include "device/external/invoker_protocol.h"
#include "engine/vm/context/ozr_context.h"

// Both are false with an error pending.
bool ToExternalValue(OzrContext& context, OzrData value, ExternalValue& external);
bool FromExternalValue(OzrContext& context, const ExternalValue& external, OzrData& value);

// Null for everything but an object of that class, or of one derived from it.
OzrObject* ObjectOfClass(OzrContext& context, OzrData value, const NameKey& className);
