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
    bool OpenDocument() override { return Open(nullptr); }
    bool OpenWith(const RescuedText& unsaved); // false also where that does not fit
    void ShowPosition(TextPosition position) override;
    bool IsOpen() const override { return document_ != nullptr; }
    bool SaveDocument() override;
    void CloseDocument() override;
    bool CanDelete() override;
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
    bool Open(const RescuedText* unsaved);
    bool ShowOtherDocument() const;
    std::optional<std::string> BytesToOpen(bool hasKeptText);
    std::unique_ptr<CDocBase> FillDocument(std::string bytes);
    void ShowDocument(std::unique_ptr<CDocBase> document);
    void ShowNewLooks();
    void LeaveRunTo(CPjFile& old);

    // In pj_etc_file_locks.cpp.
    bool TakeLock(CDocBase& document);
    void ReportLock(std::error_code error) const;

    CDocBase* document_ = nullptr;
    bool isOpening_ = false;
};

// For the kinds that the table of kinds lacks.
std::unique_ptr<CPjFile> MakeTextNode(NodeType type, CProject& project);
