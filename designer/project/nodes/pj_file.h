#pragma once

#include "designer/editor/documents/stored_file.h"
#include "designer/editor/pane/breakpoint.h"
#include "designer/project/files/stored_element.h"
#include "designer/project/model/cvs_entries.h"
#include "designer/project/model/project_paths.h"
#include "designer/project/nodes/pj_node_base.h"

#include <QRect>

class Document;

// A place in a text: a line, or a character. A negative one is no place; designView also keeps a design's
// first page in front.
struct TextPosition {
    static constexpr int designView = -2;

    int number = -1;
    bool isLine = true;
    bool countsUtf16 = false; // else characters count in bytes of code page 932
};

// A node that stands for a file. A new one has no path until it is saved, and is in no workspace file.
class CPjFile : public CPjChild, public IBreakpoint {
public:
    ~CPjFile() override;

    CPjFile* AsFile() override { return this; }
    const PjKind& Kind() const { return KindOf(GetNodeType()); }
    bool IsDesign() const; // named after its main object, not after its file
    bool IsScript() const; // a design or a package too

    StoredFile& File() const { return *stored_; }
    bool HasPath() const { return !Path().isEmpty(); }
    const QString& Path() const { return stored_->Path(); }
    const QString& Key() const { return key_; }
    QString RelativeUrlPath() const;
    bool LiesBeside() const; // under a path that leads out of the project's folder
    QString Url() const;     // where the test server offers it
    const QString& StoredPath() const { return storedPath_; }
    void SetFilePath(const QString& path);
    void SetStoredPath(const QString& storedPath); // relative, as a workspace file spells it
    // To the file that would count at the next start, when another letter case has come. Answers whether the
    // one before is still there.
    bool FollowLetterCase();
    bool IsInProjectFile() const {
        return isInProjectFile_;
    } // under its path, as that was last read or saved
    void SetInProjectFile(bool isIn = true) { isInProjectFile_ = isIn; }

    const FileVersion& Version() const { return version_; }
    void UpdateVersionState(const CvsEntries& entries);

    // Without a path: makes the content of a new file, and opens it.
    virtual bool LoadDocument(const QString& path) = 0;
    virtual bool OpenDocument() = 0;
    virtual void ShowPosition(TextPosition) { OpenDocument(); }
    virtual bool IsOpen() const { return false; }
    Document* FindDocument(bool onlyModified = false) const; // also one of another project, or of none
    // False when the user wants to keep the document as it is, and so is CanDelete, which asks before it
    // closes.
    virtual bool SaveDocument() { return true; }
    bool CanDelete() override { return true; }
    virtual void CloseDocument() {} // without asking
    void ReopenDocument();          // if the side file says so
    std::string KeptText() const;   // in this user's lock, from before a crash

    virtual QString PreviewFile() { return {}; } // the picture that the project view shows
    virtual void UpdatePreviewImage() {}

    virtual bool GenerateDocument(const struct DocumentRequest&) { return true; } // false ends the run

    // What happens to the whole project.
    virtual void OnCompatibilityChanged() {}
    virtual void OnSettingsChanged() {}
    virtual void OnUpdatedFromRepository() {}

    virtual void FollowDisk() {} // every few seconds

    // Only designs have a move lock.
    virtual std::optional<bool> MoveLock() const { return std::nullopt; }
    virtual void SetMoveLock(bool) {}

    QString ItemText() const override { return HasPath() ? RelativeUrlPath() : GetName(); }
    const char* ItemIcon(bool) const override { return Kind().icon; }
    void ReadXml(const StoredElement& element, WorkspaceFile file) override;
    void WriteXml(StoredText& text, WorkspaceFile file) const override;

protected:
    CPjFile(NodeType type, CProject& project);

    const std::shared_ptr<StoredFile>& SharedFile() const { return stored_; } // with the document

    // What a kind writes between a design's or package's name and the path.
    virtual StoredAttributes OwnAttributes(WorkspaceFile) const { return {}; }

    // Of the open document, while documents are windows.
    virtual QRect WindowRect() const { return {}; }
    virtual void PlaceWindow(const QRect&) {}
    void ForgetWindow() { frameRect_ = {}; }

private:
    void TakeKey(const QString& key);
    QRect StoredRect() const;

    const std::shared_ptr<StoredFile> stored_;
    QString key_; // the same for all paths that lead to the file
    QString storedPath_;
    bool isInProjectFile_ = false;
    FileVersion version_;
    QRect frameRect_; // empty: not open
};
