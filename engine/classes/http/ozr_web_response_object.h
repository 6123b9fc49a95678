// The class httpResponse: what a server answered.
#pragma once

#include "engine/core/object/ozr_object.h"
#include "engine/net/http/ozr_http_response.h"

class OzrWebResponseObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    bool ReadProperty(int id, OzrData& value) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

    static NodeRef<OzrObject> Make(IOzrContext& context, std::unique_ptr<OzrHttpResponse> response,
                                   std::string_view name = {});

private:
    void ReadLine(OzrData& result);
    bool MakeBytes(OzrData& result);

    std::unique_ptr<OzrHttpResponse> response_; // null for an object that a script has made
    size_t nextLine_ = 0;
};

extern const OzrClassEntry httpResponseClass;
