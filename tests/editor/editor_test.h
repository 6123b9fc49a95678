// The whole designer with one document open, whose node belongs to the test.
#pragma once

#include "designer/base/documents/document_area.h"
#include "designer/base/files/paths.h"
#include "designer/editor/documents/ozr_doc.h"
#include "designer/editor/editor_room.h"
#include "designer/editor/pane/scintilla.h"
#include "designer/editor/script_file.h"
#include "designer/script/classes/ozr_class_manager_p.h"
#include "tests/designer/fixture/designer_test.h"

struct TestNode final : IFileNode, IScriptFile, IBreakpoint {
    ProjectInfo GetProjectInfo() const override { return {.name = "P", .folder = folder}; }
    std::vector<uint32_t> ProjectPalette() const override { return palette; }
    bool IsFileOfProject(const QString& path) const override { return path.contains("/file."); }
    QString ProjectTitle() const override { return "P"; }
    QString NodeName() const override { return "Main"; }
    QString KindElement() const override { return "file"; }
    std::shared_ptr<StoredFile> Stored() const override { return stored; }
    bool IsEditGuarded() const override { return isGuarded; }
    bool ConfirmEdit() override {
        questions += isGuarded;
        isGuarded = isGuarded && !stopsRun;
        return !isGuarded;
    }
    bool MayShareText() const override { return true; }
    bool CanHoldPath(const QString&) const override { return true; }
    void OnDocumentSaved(const QString& path) override { stored->SetPath(path); }
    void OnDocumentReloaded() override {}
    TextEncoding EncodingOf(std::string_view) const override { return encodingPlain; }
    FileForm FormFor(std::string_view, const FileText& stored) const override { return stored.Form(); }
    void OnDocumentClosed() override {}

    ::ClassModel ClassModel() const override { return classes; }
    OzrObject* GetRootObject() override { return nullptr; }
    bool ApplySourceText(std::string_view text, bool) override { return !(applied = text).empty(); }
    void ReportMissingMark() override {}
    QString KindName() const override { return "form"; }

    QString folder;
    std::vector<uint32_t> palette;
    ::ClassModel classes = OzrClassManagerP::BuiltIn({});
    std::shared_ptr<StoredFile> stored;
    bool isGuarded = false, stopsRun = false;
    int questions = 0;
    std::string applied;
};

class EditorTest : public DesignerTest {
protected:
    void SetUp() override;
    void TearDown() override { Close(); }

    EditorContext& Context() { return Get<EditorRoom>().Context(); }

    // Each closes the document before it. The file is called "file" and lies in the node's folder.
    void OpenScript(const std::string& bytes);
    void OpenInProject(const QString& extension, const std::string& bytes);
    void OpenLoose(const QString& extension, const std::string& bytes, bool asUnicode = false);

    CScintilla& Pane(const char* name = "mainPane") const {
        return *doc_->Frame()->findChild<CScintilla*>(name);
    }
    std::string Text() const { return doc_->GetText(); }
    std::string Saved() const { return *ReadFileToString(doc_->Path()); }
    std::string Selected() const { return std::string(Pane().Text(Pane().Selection())); }

    static void Compose(const QString& finished, const QString& unfinished); // as an input method does

    TestNode node_;
    CGenericFileDoc* doc_ = nullptr;

private:
    void Show(std::unique_ptr<CGenericFileDoc> document, const QString& extension, const std::string& bytes);
    void Close();
};
