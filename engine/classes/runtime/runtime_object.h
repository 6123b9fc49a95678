// The class Runtime: programs and documents of the machine on which a script runs.
#pragma once

#include "engine/vm/context/ozr_context.h"

class OzrRuntimeObject : public OzrObject {
public:
    enum Method : int {
        FirstOwnMethod = 31,
        ShellOpen = 60,
        ShellExplore = 62,
        ShellEdit = 63,
        Exec = 64,
        GetUuid = 65,
        DeleteUuid = 66,
        ShellLink = 69,
        CallDll = 80,
    };

    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrRuntimeObject(*this); }

    // Takes a FileSystem object, whose paths the methods then use, or a text.
    bool Initialize(std::span<OzrData> arguments) override;
    void ReleaseReferences() override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;

protected:
    bool HasFileSystem() const { return fileSystem_.IsReference(); }
    std::optional<std::string> MapPath(std::string_view path);
    bool Fail(int code, MessageArguments arguments = {}) const;

private:
    bool TakeFileSystem(const OzrData& argument);
    bool Execute(std::span<OzrData> arguments);
    bool OpenByVerb(const char* verb, std::span<OzrData> arguments);

    OzrData fileSystem_;
};

// Files that run by themselves, and links to such: no document that a program would open.
bool RunsByItself(const NameKey& ending);
