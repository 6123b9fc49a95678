// The document of a project's file: it is named, guarded and saved through its node.
#pragma once

#include "designer/base/widgets/file_dialogs.h"
#include "designer/editor/documents/generic_file_doc.h"

class CDocBase : public CGenericFileDoc {
    Q_OBJECT

public:
    CDocBase(EditorContext& context, IFileNode& node);

    IFileNode& FileNode() const { return node_; }

    void FollowFile() override;
    void RefreshTitle() override;
    TabName NameOnTab() const override;
    QString SearchFolder() const override;

    void OnCloseDocument() override;
    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

    bool IsGuarded() const override { return node_.IsEditGuarded(); }
    bool CanModify() override { return node_.ConfirmEdit(); }

protected:
    QString FileTitle() const;
    virtual QString NameInTitle() const { return FileTitle(); }
    virtual FileRequest SaveRequest() const;

    TextEncoding EncodingOf(std::string_view bytes) const override { return node_.EncodingOf(bytes); }
    FileForm FormFor(std::string_view text) const override { return node_.FormFor(text, File().Content()); }
    void OnReloaded() override { node_.OnDocumentReloaded(); }
    bool IsNew() const override { return Path().isEmpty(); }
    std::optional<QString> AskSavePath() override;
    void OnSaved(const QString& path) override { node_.OnDocumentSaved(path); }
    void OnSavingChanges() override { node_.OnSavingChanges(); }
    RescuedText RescueLabel() const override;
    bool MayShareText() const override { return node_.MayShareText(); }

private:
    std::optional<ProjectInfo> ProjectOfDocument() const override { return node_.GetProjectInfo(); }

    IFileNode& node_;
};
