#include "engine/classes/http/http_package.h"

#include "engine/classes/http/ozr_async_session_object.h"
#include "engine/classes/http/ozr_web_connection_object.h"
#include "engine/classes/http/ozr_web_request_object.h"
#include "engine/classes/http/ozr_web_response_object.h"

namespace {

constexpr const OzrClassEntry* classes[] = {&httpSessionClass, &httpRequestClass, &httpResponseClass,
                                            &httpAsyncSessionClass};

constexpr OzrConstantEntry constants[] = {
    {.name = "$HTTP_OK", .integer = 200},
    {.name = "$HTTP_CREATED", .integer = 201},
    {.name = "$HTTP_ACCEPTED", .integer = 202},
    {.name = "$HTTP_NO_CONTENTS", .integer = 204},
    {.name = "$HTTP_BAD_REQUEST", .integer = 400},
    {.name = "$HTTP_UNAUTHORIZED", .integer = 401},
    {.name = "$HTTP_FORBIDDEN", .integer = 403},
    {.name = "$HTTP_NOT_FOUND", .integer = 404},
    {.name = "$HTTP_METHOD_NOT_ALLOW", .integer = 405},
    {.name = "$HTTP_SERVER_ERROR", .integer = 500},
    {.name = "$HTTP_NOT_IMPLEMENTED", .integer = 501},
    {.name = "$HTTP_BAD_GATEWAY", .integer = 502},
    {.name = "$HTTP_SERVER_UNAVAILABLE", .integer = 503},
    {.name = "$HTTP_VERSION_NOT_SUPPORTED", .integer = 505},
};

} // namespace

const OzrPackageEntry httpPackage{
    .name = "http",
    .code = 0x5002,
    .messageName = "http",
    .messageFile = "http_msg.xml",
    .classes = classes,
    .constants = constants,
};
