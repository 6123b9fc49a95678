#pragma once

#include "designer/editor/documents/file_node.h"
#include "designer/project/nodes/pj_file.h"

class CChildFrameBase;
class CDocBase;

// A file that opens in a document, and is locked for colleagues meanwhile. By itself: a text or an image.
class CPjEtcFile : public CPjFile, public IFileNode {
public:
    CPjEtcFile(NodeType type, CProject& project) : CPjFile(type, project) {}

    CDocBase* GetDocument() const { return document_; } // null while closed
    std::optional<std::string> GetContent() const;      // of the open document, else of the file; quietly

    bool LoadDocument(const QString& path) override;
    bool OpenDocument() override;
    void ShowPosition(TextPosition position) override;
    bool IsOpen() const override { return document_ != nullptr; }
    bool SaveDocument() override;
    void CloseDocument() override;
    bool CanDelete() override;
    bool HasKeptText() const override;
    bool OpenNew(std::string content) { return Open(std::move(content)); } // a file without a path
    QString PreviewFile() override { return GetNodeType() == NodeType::Image ? Path() : QString(); }

    ProjectInfo GetProjectInfo() const override;
    std::vector<uint32_t> ProjectPalette() const override;
    bool IsFileOfProject(const QString& path) const override;
    QString ProjectTitle() const override;
    QString NodeName() const override { return GetName(); }
    QString KindElement() const override { return Kind().element; }
    std::shared_ptr<StoredFile> Stored() const override { return SharedFile(); }
    void FollowName() override;
    bool IsEditGuarded() const override;
    bool ConfirmEdit() override;
    TextEncoding EncodingOf(std::string_view bytes) const override;
    FileForm FormFor(std::string_view text, const FileText& stored) const override;
    std::string TextOf(const std::string& bytes) const override;
    bool MayShareText() const override;
    bool CanHoldPath(const QString& path) const override;
    void OnDocumentSaved(const QString& path) override;
    void OnSavingChanges() override;
    void OnDocumentReloaded() override;
    void OnDocumentClosed() override;

protected:
    // The steps of OpenDocument, in their order.
    virtual bool PrepareToOpen() { return true; }
    virtual std::string NewContent(); // of a file without a path
    virtual std::unique_ptr<CDocBase> MakeDocument();
    virtual void AddPages(CChildFrameBase&) {} // the document has its content
    virtual void AttachDocument() {}           // it shows

    void OnDelete() override { CloseDocument(); }
    QRect WindowRect() const override;
    void PlaceWindow(const QRect& rect) override;

private:
    bool ShowOtherDocument() const;
    bool Open(std::optional<std::string> newContent);
    void ShowDocument(std::string bytes);

    std::optional<std::string> BytesToOpen();
    void ShowNewLooks();
    void LeaveRunTo(CPjFile& old);

    bool LockAndRead(std::string& bytes);
    bool CheckLockOnOpen(std::string& bytes);
    bool AskAboutOwnLock(const std::string& keptText, std::string& bytes);
    bool Recover(std::string_view keptText, std::string& bytes);
    bool HoldsText(std::string_view bytes) const;
    bool IsUnsaved(const std::string& keptText, const std::string& bytes) const;
    std::string TextForLock(const std::string& bytes) const;
    void Lock(const std::string& bytes) const;
    void KeepLock(const std::string& bytes) const;
    void ReportLock(std::error_code error) const; // if it is one

    CDocBase* document_ = nullptr;
    bool isOpening_ = false;
};

// For the kinds that the table of kinds lacks.
std::unique_ptr<CPjFile> MakeTextNode(NodeType type, CProject& project);
