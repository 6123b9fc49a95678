// The node of a script file. What it does with its text is its EditedScript's; the node brings the project,
// the file and the document to that.
#pragma once

#include "designer/editor/script_file.h"
#include "designer/project/nodes/pj_etc_file.h"
#include "designer/script/run/edited_script.h"

#include <QObject>

class COzrDoc;
class ScriptSupport;
class SourceFiles;
struct DocumentRequest;

class CPjOzrFile : public CPjEtcFile,
                   public IObjectView,
                   public IScriptFile,
                   protected IScriptHost,
                   protected IScriptListener {
public:
    explicit CPjOzrFile(CProject& project) : CPjOzrFile(NodeType::OzrFile, project) {}
    ~CPjOzrFile() override;

    EditedScript& Script();
    COzrDoc* ScriptDocument() const; // null while closed
    void ReadAgainIfBroken() {
        if (isBroken_) Forget();
    }
    // Whether anything that the objects are made of is another on the disk: the script, or what it imports.
    // An open document's own text is the editor's.
    bool HaveSourcesChanged() const override;
    QDateTime LastWritten() const;              // of all that
    std::optional<std::string> GetSourceText(); // UTF-8: of the open document, else of the file; quietly

    bool GenerateDocument(const DocumentRequest& request); // for one generator; tells the output

    bool LoadDocument(const QString& path) override;
    QString ItemText() const override;
    void OnCompatibilityChanged() override;
    void OnSettingsChanged() override { OnCompatibilityChanged(); }
    void OnUpdatedFromRepository() override;
    void FollowDisk() override;
    void OnDocumentSaved(const QString& path) override;
    void OnDocumentClosed() override;

    bool IsObjectViewLoaded() const override;
    bool LoadObjectView() override;
    void FillObjectView() override;

    // For the editor.
    std::shared_ptr<const OzrClassManagerP> ClassModel() const override { return GetClassModel(); }
    OzrObject* GetRootObject() override { return script_ ? script_->GetRootObject() : nullptr; }
    bool ApplySourceText(std::string_view text, bool reparse) override;
    void ReportMissingMark() override;
    ProjectInfo GetProjectInfo() const override;
    QString KindName() const override { return Kind().typeName; }

protected:
    CPjOzrFile(NodeType type, CProject& project) : CPjEtcFile(type, project) {}

    ScriptSupport& Support() const;
    bool IsBroken() const { return isBroken_; }      // it was run, and has no objects
    QString PathInside(const QString& folder) const; // for what is made of it
    void Forget();

    virtual std::unique_ptr<EditedScript> MakeScript();
    // The UTF-8 script that a design of the old binary format stands for; none when it cannot be converted,
    // which only whoever opens it is told.
    virtual std::optional<std::string> ConvertLegacyDesign(std::string_view /*bytes*/, bool /*isOpening*/) {
        return {};
    }
    virtual QString PreviewForDocument(const DocumentRequest&) { return {}; }

    bool PrepareToOpen() override;
    TextEncoding EncodingOf(std::string_view bytes) const override;
    FileForm FormFor(std::string_view text, const FileText& stored) const override;
    std::unique_ptr<CDocBase> MakeDocument() override;
    void AttachDocument() override;

    ScriptSettings GetScriptSettings() const override;
    ::ClassModel GetClassModel() const override;
    std::string GetScriptUrl() const override { return Url().toStdString(); }
    IOutput& GetOutput() const override;
    bool AllowsEdit() override { return ConfirmEdit(); }
    void OnObjectsGoing() override;
    void OnObjectsReplaced() override;

private:
    RuntimeTarget Target() const;
    bool ConvertIfLegacy(bool isOpening);

    std::unique_ptr<EditedScript> script_; // made when first asked for
    QObject calls_;                        // that wait for this node
    QString stamp_;                        // of the file whose text the objects are made of
    std::shared_ptr<SourceFiles> sources_; // that they are made of besides
    bool isBroken_ = false;
};
