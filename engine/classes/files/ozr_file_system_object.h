// The class FileSystem: a script's own view of the disk, with "/" as the root and folders that the user lets
// it mount.
#pragma once

#include "engine/io/files/virtual_tree.h"
#include "engine/net/url/script_origin.h"
#include "engine/vm/context/ozr_context.h"

extern const OzrClassEntry fileSystemClass;
struct ShellMountConfirm;

class OzrFileSystemObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrFileSystemObject(*this); }

    bool Initialize(std::span<OzrData> arguments) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    bool ReadProperty(int id, OzrData& value) override;

protected:
    OzrFileSystemObject(
        const OzrFileSystemObject& source); // with the same root and current folder, no mounts

private:
    using Arguments = std::span<OzrData>;
    struct MethodTable;

    bool Fail(int code, MessageArguments arguments = {}) const;
    ScriptAsker Asker() const;
    bool MayUseFilesOf(const ScriptAsker& asker);
    std::string NameOfMounts() const;
    VirtualTree& Tree();
    bool ToPath(OzrData& argument, std::string& path); // a whole one
    std::optional<std::string> ToDisk(OzrData& argument);
    std::optional<std::string> ToNewPlace(OzrData& argument);
    bool MayWrite(const std::string& path) const;

    // What is there
    bool Exists(Arguments arguments, OzrData& result);
    bool IsDirectory(Arguments arguments, OzrData& result);
    bool IsFile(Arguments arguments, OzrData& result);
    bool GetLength(Arguments arguments, OzrData& result);
    bool ListFiles(Arguments arguments, OzrData& result);
    bool List(Arguments arguments, OzrData& result);
    bool ListByPattern(Arguments arguments, bool withFolders, OzrData& result);
    bool FindFiles(Arguments arguments, OzrData& result);
    bool ChangeDir(Arguments arguments, OzrData& result);

    // Changes on the disk
    bool CreateTempFile(Arguments arguments, OzrData& result);
    bool CreateDir(Arguments arguments, OzrData& result);
    bool DeleteFile(Arguments arguments, OzrData& result);
    bool Rename(Arguments arguments, OzrData& result);
    bool Copy(Arguments arguments, OzrData& result);
    bool Transfer(Arguments arguments, bool keepsSource, OzrData& result);
    bool SourcesOf(OzrData& argument, std::vector<std::string>& sources, bool& areMany);

    // Files
    bool Open(Arguments arguments, OzrData& result);
    bool OpenDialog(Arguments arguments, OzrData& result);
    bool SaveDialog(Arguments arguments, OzrData& result);
    bool ChooseFile(Arguments arguments, bool saves);

    // Paths
    bool SplitPath(Arguments arguments, OzrData& result);
    bool Suffix(Arguments arguments, OzrData& result);
    bool MakePath(Arguments arguments, OzrData& result);
    bool MapPath(Arguments arguments, OzrData& result);

    // Mounts
    bool Mount(Arguments arguments, OzrData& result);
    bool CompleteMount(const ShellMountConfirm& answer);
    bool Unmount(Arguments arguments, OzrData& result);

    VirtualTree tree_;
    std::optional<ScriptOrigin> origin_; // whose private root this is; none: the public one
    std::string currentFolder_ = "/";
};
