// What a context asks of the room that requests things by URL: scripts, packages, archives, data.
#pragma once

#include "engine/core/object/context_services.h"

#include <optional>

class IScriptLoader {
public:
    virtual ~IScriptLoader() = default;

    // The methods of every object that request something: Get 8, Post 9 and 10, and GetCSV 1 of arrays.
    virtual bool CallMethod(OzrObject& object, int method, std::span<OzrData> arguments, OzrData& result) = 0;
    virtual bool ImportPackage(std::string_view name) = 0;
    virtual bool ImportUrl(std::string_view url, std::optional<std::string_view> version) = 0;
    virtual std::optional<std::string> ResourceText(std::string_view scriptUrl, std::string_view name) = 0;
    virtual void Reset() = 0; // the context starts anew
};
