// The form designer's part of the main window: design pages, the panes around them, and their commands.
#pragma once

#include "designer/project/scripts/pj_design.h"

#include <QPointer>

class CColorPanel;
class CDesignView;
class CFontBar;
class CObjectTree;
class CObjPaletteTab;
class CPropSplit;
class PreviewWriter;
class ProjectRoom;
struct Services;

class FormDesignRoom : public QObject, private IDesignViews {
public:
    explicit FormDesignRoom(ProjectRoom& projects); // before any project opens
    ~FormDesignRoom() override;

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;

private:
    FramePage MakeDesignPage(CPjDesign& design) override;
    void OnDesignClosing(CPjDesign& design) override;
    void WritePreview(CPjDesign& design, const QString& path, bool inBackground) override;

    void FollowProjects();
    void OnDocumentActivated();
    void FollowActivePage();
    void SetActiveView(CDesignView* view);
    void RefillPanes();
    void RefillPalette();
    void ShowObjectsOf(CPjOzrFile* file);
    void FinishEdits(const QWidget* unlessIn = nullptr);

    ProjectRoom& projects_;
    const Services& services_;
    std::unique_ptr<CObjectTree> tree_;
    std::unique_ptr<CObjPaletteTab> palette_;
    std::unique_ptr<CPropSplit> properties_;
    std::unique_ptr<CColorPanel> colors_;
    std::unique_ptr<CFontBar> fontBar_;
    std::unique_ptr<PreviewWriter> previews_;
    QPointer<CDesignView> active_; // the design page in front; null for none
};
