// The table of the functions that scripts call without an object.
#pragma once

#include "engine/classes/functions/global_call.h"

struct GlobalFunctionRow {
    const char* name;
    int16_t id;
    const char* returnType;
    int16_t least, most; // arguments; -1: no limit
    const char* arguments;
    GlobalFunction function;  // null: the host's own
    bool needsHost = false;   // which only the run edition has
    bool changes = false;     // bindings and views follow
    bool isOtherName = false; // of the function that has its number
};

const GlobalFunctionRow* FindGlobalFunction(int id); // null when there is none
