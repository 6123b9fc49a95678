// What a document needs of the project's node whose file it shows.
#pragma once

#include "designer/base/files/encodings.h"

#include <QString>
#include <cstdint>
#include <string_view>
#include <vector>

struct ProjectInfo;

struct SavedFile {
    QString path;
    TextEncoding encoding;
    bool hasMark; // of byte order
};

class IFileNode {
public:
    virtual ProjectInfo GetProjectInfo() const = 0;
    virtual std::vector<uint32_t> ProjectPalette() const = 0; // red in the lowest byte
    virtual bool IsFileOfProject(const QString& path) const = 0;

    virtual QString NodeName() const = 0;
    virtual bool IsWriteProtected() const = 0; // read-only, or locked by somebody else

    // True while ConfirmEdit would ask: a test run has fetched the file.
    virtual bool IsEditGuarded() const = 0;
    virtual bool ConfirmEdit() = 0;

    // encodingPlain: the editor finds out.
    virtual TextEncoding EncodingOf(std::string_view bytes) const = 0;

    virtual bool WriteFileData(const QString& path, std::string_view bytes) = 0; // reports its failure

    // The file is written. The node moves its lock, takes the path, keeps the old file in the project, and
    // renews its tree item and its preview.
    virtual void OnDocumentSaved(const SavedFile& file) = 0;
    virtual void OnDocumentReloaded() = 0; // somebody else has written the file
    virtual void OnDocumentClosed() = 0;
    virtual void SetActive(bool isActive) = 0;

protected:
    ~IFileNode() = default;
};
