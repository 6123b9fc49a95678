// Global functions that take one column out of an array of objects: one member's value from each element.
#pragma once

#include "engine/classes/functions/global_call.h"

bool ToNumberArray(GlobalCall& call);
bool ToStringArray(GlobalCall& call);
bool ToDateArray(GlobalCall& call);
