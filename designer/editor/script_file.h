// What the editor needs of a project's script beside its text.
#pragma once

#include <QString>
#include <memory>
#include <string_view>

class OzrClassManagerP;
class OzrObject;
struct ProjectInfo;

class IScriptFile {
public:
    virtual std::shared_ptr<const OzrClassManagerP> ClassModel() const = 0;
    virtual OzrObject* GetRootObject() = 0; // null until a run has succeeded

    // Runs the editor's UTF-8 and reports its errors. With reparse, a failure brings the last good objects
    // back.
    virtual bool ApplySourceText(std::string_view text, bool reparse) = 0;
    virtual void ReportMissingMark() = 0; // if saving would leave a file that the runtime reads otherwise

    // For a generator of documentation.
    virtual ProjectInfo GetProjectInfo() const = 0;
    virtual QString KindName() const = 0; // "ozrfile", "form", "dialog" or "package"

protected:
    ~IScriptFile() = default;
};
