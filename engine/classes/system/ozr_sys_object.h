// The object SYS: what scripts may know of the program that runs them, of the machine and of the HTTP
// session.
#pragma once

#include "engine/core/classes/class_rows.h"

class OzrHttpSession;

// What the objects that stand for an HTTP session answer.
class IHttpSessionObject {
public:
    virtual ~IHttpSessionObject() = default;
    virtual OzrHttpSession* NativeSession() = 0; // null: none
};

extern const OzrClassEntry systemObjectClass;
