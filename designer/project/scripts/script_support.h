// Gives a workspace its script nodes and class models.
#pragma once

#include "designer/project/model/workspace_hooks.h"
#include "designer/script/classes/ozr_class_manager_p.h"
#include "designer/script/run/script_settings.h"

#include <QObject>

class CAppRootNode;
class CPjOzrFile;
class SourceFiles;

class ScriptSupport : public QObject, public IScriptSupport {
    Q_OBJECT

public:
    explicit ScriptSupport(CAppRootNode& root); // it outlives the projects
    static ScriptSupport& Of(CAppRootNode& root);

    static ClassModel ClassesOf(CProject& project);

    // Scripts are served from the projects' files; only loading a project's archives may ask the network.
    // Without a maker every request fails. The files that a run reads are noted in its sources, if any.
    enum class Purpose { Scripts, ClassModel };
    using Sources = std::shared_ptr<SourceFiles>;
    std::function<std::shared_ptr<IOzrRequestResolver>(CProject&, Purpose, Sources)> makeResolver;
    // Before objects show: loads archives anew that have changed in their projects' folders.
    void FollowArchives();
    ScriptSettings SettingsOf(CProject& project, Purpose purpose = Purpose::Scripts,
                              Sources sources = {}) const;

    // The script whose objects the object pane is to show; null for none.
    CPjOzrFile* ShownFile() const { return shownFile_; }
    void SetShownFile(CPjOzrFile* file);

    std::unique_ptr<IProjectClasses> MakeClasses(CProject& project) override;
    std::optional<ScriptKind> DetectKind(CProject& project, const QString& path) override;
    bool BeginsPackage(CProject& project, const QString& path) override;

Q_SIGNALS:
    void ShownFileChanged(CPjOzrFile* file); // also when the same one is chosen again

private:
    CAppRootNode& root_;
    CPjOzrFile* shownFile_ = nullptr;
};
