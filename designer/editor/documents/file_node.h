// What a document needs of the project's node whose file it shows.
#pragma once

#include "designer/base/files/encodings.h"

#include <QString>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class FileText;
class StoredFile;
struct FileForm;
struct ProjectInfo;

class IFileNode {
public:
    virtual ProjectInfo GetProjectInfo() const = 0;
    virtual std::vector<uint32_t> ProjectPalette() const = 0; // red in the lowest byte
    virtual bool IsFileOfProject(const QString& path) const = 0;

    virtual QString ProjectTitle() const = 0; // tells two projects of one name apart
    virtual QString NodeName() const = 0;
    virtual QString KindElement() const = 0; // in the project file
    virtual std::shared_ptr<StoredFile> Stored() const = 0;

    virtual void FollowName() {} // the project can have got a file that counts in place of this one

    // True while ConfirmEdit would ask: a test run has fetched the file.
    virtual bool IsEditGuarded() const = 0;
    virtual bool ConfirmEdit() = 0;

    // encodingPlain: the editor finds out.
    virtual TextEncoding EncodingOf(std::string_view bytes) const = 0;

    // How the file that is stored so has to hold a new text.
    virtual FileForm FormFor(std::string_view text, const FileText& stored) const = 0;

    // Whether the lock, which colleagues can read, may hold the file's text. A link in the project can lead
    // to a private one.
    virtual bool MayShareText() const = 0;

    virtual bool CanHoldPath(const QString& path) const = 0; // reports that it cannot

    // The file is written. The node moves its lock, takes the path, keeps the old file in the project, and
    // renews its tree item and its preview.
    virtual void OnDocumentSaved(const QString& path) = 0;
    virtual void OnSavingChanges() {}      // before that, when the file keeps its path
    virtual void OnDocumentReloaded() = 0; // somebody else has written the file
    virtual void OnDocumentClosed() = 0;

protected:
    ~IFileNode() = default;
};
