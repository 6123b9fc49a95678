// The document of a project's script. Its frame may show the design beside the text.
#pragma once

#include "designer/editor/documents/doc_base.h"
#include "designer/script/text/script_text.h"

class COzrDoc : public CDocBase, public IScriptText {
    Q_OBJECT

public:
    // It has its editor at once. Then come SetFileInfo, with the script's encoding, and SetContent.
    COzrDoc(EditorContext& context, IFileNode& node, IScriptFile& script, IBreakpoint& breakpoints);

    void ShowDesignView();
    void ShowSourceView();

    std::string GetScriptText() const override { return Editor().GetContent(); }
    bool ApplyEdits(const TextEdits& edits) override;
    void MarkPlace(size_t offset) override;
    void JumpTo(size_t offset) override;

    PageKind KindOfPage() const override { return PageKind::Script; }
    std::optional<CommandState> StateOf(std::string_view command) override;
    void Execute(std::string_view command) override;

private:
    QString NameInTitle() const override;
    FileRequest SaveRequest() const override;
    void OnReloaded() override;
    void OnSaved(const QString& path) override;

    bool Shows(PageKind page) const;
    void RunText();
    void FollowUndo();
    void InsertChosenColor();
    void InsertProjectPalette();

    IScriptFile& script_;
    bool runsByItself_ = false; // as its file was written, here or elsewhere
};
