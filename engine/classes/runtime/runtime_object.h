// The class Runtime: programs and documents of the machine on which a script runs.
#pragma once

#include "engine/vm/context/ozr_context.h"

class OzrRuntimeObject : public OzrObject {
public:
    static constexpr int LinkMethod = 69; // "ShellLink"

    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrRuntimeObject(*this); }

    // Takes a FileSystem object, whose paths the methods then use, or a text.
    bool Initialize(std::span<OzrData> arguments) override;
    void ReleaseReferences() override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

private:
    bool TakeFileSystem(const OzrData& argument);
    bool Execute(std::span<OzrData> arguments);
    bool OpenByVerb(const char* verb, std::span<OzrData> arguments);
    std::optional<std::string> MapPath(std::string_view path);
    bool Fail(int code, MessageArguments arguments = {}) const;

    OzrData fileSystem_;
};
