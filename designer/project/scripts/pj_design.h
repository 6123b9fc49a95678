// The nodes of scripts whose main object is a window that can be designed: forms and dialogs.
#pragma once

#include "designer/base/documents/child_frame_base.h"
#include "designer/project/scripts/pj_ozr_file.h"

class CPjDesign;
struct ProjectSettings;

// What a design needs of the form designer.
class IDesignViews {
public:
    virtual FramePage MakeDesignPage(CPjDesign& design) = 0;
    virtual void OnDesignClosing(CPjDesign& design) = 0; // its page is still there
    // A design that does not run has no picture afterwards.
    virtual void WritePreview(CPjDesign& design, const QString& path, bool inBackground) = 0;

protected:
    ~IDesignViews() = default;
};

struct DesignGrid {
    bool isOn = false;
    QSize step{8, 8};
};

// Of a new form, or of the form in a new dialog: what the project's device leaves for it.
QSize NewDesignSize(const ProjectSettings& settings, bool isDialog);

class CPjDesign : public CPjOzrFile {
public:
    OzrObject* GetMainForm(); // in a dialog, its form

    const DesignGrid& Grid() const { return grid_; }
    void SetGrid(DesignGrid grid); // a step below 2 counts as 8
    bool IsLocked() const { return isLocked_; }
    std::optional<bool> MoveLock() const override { return isLocked_; }
    void SetMoveLock(bool isLocked) override { isLocked_ = isLocked; }

    QString PreviewFile() override;
    void UpdatePreviewImage() override;

    QString ItemText() const override;
    void ReadXml(const StoredElement& element, WorkspaceFile file) override;
    void OnDocumentClosed() override;

protected:
    CPjDesign(NodeType type, CProject& project, IDesignViews& views)
        : CPjOzrFile(type, project), views_(views) {}

    std::string InitialBlock() const; // where a new design's own code goes

private:
    StoredAttributes OwnAttributes(WorkspaceFile file) const override;
    void AddPages(CChildFrameBase& frame) override;
    void AttachDocument() override;
    std::optional<std::string> ConvertLegacyDesign(std::string_view bytes, bool isOpening) override;
    QString PreviewForDocument(const DocumentRequest& request) override;
    QString PicturePath() const; // empty: it may have none
    QString MakePreviewImage(bool force, bool inBackground);

    OzrObject* ChooseMainObject(std::span<OzrObject* const> objects) const override;
    OzrObject* ChooseFirstSelection(OzrObject& main) const override;
    bool CheckMainObject(OzrObject* main) override;
    void OnObjectsReplaced() override;

    IDesignViews& views_;
    DesignGrid grid_;
    bool isLocked_ = false;
    bool isPictureUnsaved_ = false;
    std::optional<std::pair<DesignGrid, bool>> legacySettings_; // count once the converted text has run
};

class CPjForm : public CPjDesign {
public:
    CPjForm(CProject& project, IDesignViews& views) : CPjDesign(NodeType::Form, project, views) {}

private:
    std::string NewContent() override;
};

class CPjDialog : public CPjDesign {
public:
    CPjDialog(CProject& project, IDesignViews& views) : CPjDesign(NodeType::Dialog, project, views) {}

private:
    std::string NewContent() override;
};
