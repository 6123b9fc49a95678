// Any file in a window of the designer: as text, as a picture, as bytes, or in an extension's editor.
#pragma once

#include "designer/base/documents/child_frame_base.h"
#include "designer/base/documents/document.h"
#include "designer/base/extensions/extension_wnd.h"
#include "designer/editor/documents/file_node.h"
#include "designer/editor/documents/stored_file.h"
#include "designer/editor/editor.h"

#include <QPointer>
#include <variant>

class CGenericFileView;
struct EditorContext;

// To open one: make it, SetPath, SetFileInfo, perhaps CreateEditor, then SetContent; hand its MakeFrame to
// the DocumentArea.
class CGenericFileDoc : public Document, public IEditorHost, public IExtensionHost {
    Q_OBJECT

public:
    // Without a file of somebody else it has one of its own.
    explicit CGenericFileDoc(EditorContext& context, std::shared_ptr<StoredFile> file = {});
    ~CGenericFileDoc() override;

    QString Path() const override { return file_->Path(); }
    void SetPath(const QString& path);
    bool IsWriteProtected() const { return file_->IsWriteProtected(); }

    // The source names a document without a path. encodingPlain asks for detection.
    void SetFileInfo(const QString& sourcePath, bool isReadOnly, TextEncoding encoding);
    const QString& SourcePath() const { return sourcePath_; }
    void PreferUnicodeViewer() { prefersUnicodeViewer_ = true; }

    // An editor of text, or an extension's, for files with this ending. Else the content chooses one.
    void CreateEditor(const QString& typeName);

    // The file's bytes, read for the first time or anew. Afterwards nothing is modified or can be undone.
    void SetContent(std::string bytes, const QString& contentType = {});
    std::string GetContent(); // as saving would write it; asks nothing

    // The editor's own UTF-8; for other editors the bytes. Setting it can be undone; the same text changes
    // nothing. False when the user does not allow it.
    std::string GetText() { return Editor().GetContent(); }
    bool SetText(std::string_view utf8);

    TextEncoding GetEncoding() const;
    void ChangeEncoding(TextEncoding encoding);

    // Selection, markers, undo and the rest. Before there is content, it does nothing.
    IEditor& Editor() const;
    void MarkLine(const LineMark& mark) { Editor().MarkLine(mark); }
    std::vector<MarkedRange> GetMarkerRanges(Marker marker) { return Editor().GetMarkerRanges(marker); }
    void SetBreakpointHost(IBreakpoint* host) { Editor().SetBreakpointHost(host); }
    void SetReadOnly(bool isReadOnly) { Editor().SetReadOnly(isReadOnly); }
    QString GetSelectionText(int maxLength = 0);
    bool CountsUtf16() const;

    // For the frame or the layout that shows it, and owns it from then on.
    QWidget* ReleaseView();
    virtual PageKind KindOfPage() const { return PageKind::File; }
    void ActivateFrame();

    virtual void RefreshTitle();
    TabName NameOnTab() const override;
    virtual QString SearchFolder() const; // for find in files

    bool Save() override;
    bool SaveAs();
    void FollowFile() override;
    void KeepText() override;
    void PrepareToEndAtOnce() override;
    std::string TextForLock();                    // empty when colleagues may not read it
    bool TakeRescued(const RescuedText& rescued); // as a change that was not saved
    QString SaveQuestion() const override;

    void OnActivated(bool isActive) override;
    void OnCloseDocument() override;
    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

    bool IsGuarded() const override { return false; }
    bool CanModify() override { return true; }
    bool IsBehindFile() const override { return !IsModified() && file_->HasChanged(); }
    QString DocumentPath() const override { return Path(); }

protected:
    EditorContext& Context() const { return context_; }
    bool MayChangeText() { return !Editor().IsReadOnly() && (!IsGuarded() || CanModify()); }
    QString TitleMarks() const;
    static QString ProposedName(const QString& name); // up to the first character that addresses dislike

    // As which encoding SetContent shall read a file; encodingPlain asks for detection.
    virtual TextEncoding EncodingOf(std::string_view /*bytes*/) const { return encodingPlain; }
    virtual FileForm FormFor(std::string_view text) const; // in which saving shall write the text
    virtual void OnReloaded() {}

    virtual bool IsNew() const { return false; } // a file to be, so undoing all leaves it unsaved

    // The steps of saving.
    virtual std::optional<QString> AskSavePath();
    virtual void OnSaved(const QString& path) { SetPath(path); }
    virtual void OnSavingChanges() {} // under the same path

    StoredFile& File() const { return *file_; }

    virtual RescuedText RescueLabel() const; // what a copy for after a crash says of the document
    virtual bool MayShareText() const { return true; }

private:
    void SetModifiedByEditor(bool isModified) override;
    bool HasChanges() const override { return IsModified(); }
    void ShowStatus(const CaretStatus& status) override;
    void ShowStatus(const PictureStatus& status) override;
    std::optional<ProjectInfo> ProjectOfDocument() const override { return {}; }
    bool OpenFile(const QString& path) override;
    void RenewPreviewOfUrl(const QString& url) override;

    bool CreateExtensionEditor(const QString& typeName, bool isText);
    void ChooseEditor(std::string_view bytes, const QString& contentType);
    std::string ContentOf(std::string bytes);
    void Load(std::string content);
    void TakeOver(std::string bytes);
    bool Reload();
    std::optional<CommandState> StateOfEncoding(TextEncoding encoding);
    void ChooseEncoding(TextEncoding encoding);
    FileForm FormToSave(std::string_view text) const;
    EncodedText Encode(std::string_view text, FileForm form) const;
    bool IsLastCopy() const;
    std::error_code TryToKeepText();
    bool IsOpenElsewhere(const QString& path) const;
    bool DoSave(const QString& path);
    struct Encoded {
        std::string bytes;
        TextEncoding encoding;
    };
    std::optional<Encoded> ContentToSave();
    std::optional<FileForm> AskAboutLoss(std::string_view text, size_t place, FileForm form);
    std::optional<bool> AskAboutOtherVersion();
    bool IsActive() const;
    void ShowLastStatus();

    EditorContext& context_;
    const std::shared_ptr<StoredFile> file_;
    std::unique_ptr<CGenericFileView> unplacedView_;
    QPointer<CGenericFileView> view_;
    QString sourcePath_;
    bool prefersUnicodeViewer_ = false;
    TextEncoding givenEncoding_ = encodingPlain;
    TextEncoding viewerEncoding_ = encodingBinary; // for editors that do not edit text
    bool addsMark_ = false;                        // the user wants it; the next save writes it
    std::variant<std::monostate, CaretStatus, PictureStatus> status_;
};

// The document's window, with the view as its one page. Whoever has more pages adds them, then opens it.
std::unique_ptr<CChildFrameBase> MakeFrame(std::unique_ptr<CGenericFileDoc> document);
