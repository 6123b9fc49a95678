#pragma once

#include "designer/project/model/project_settings.h"
#include "designer/project/model/working_copy.h"
#include "designer/project/model/workspace_hooks.h"
#include "designer/project/nodes/pj_bookmark.h"
#include "designer/project/nodes/pj_file.h"
#include "designer/project/nodes/pj_folder.h"

#include <QMultiHash>

struct ProjectInfo;

// An open project: its settings, its typed folders, and the two files that hold them (docs/projects.md).
class CProject : public CPjNodeBase {
public:
    explicit CProject(CAppRootNode& root);
    ~CProject() override;

    const QString& Folder() const { return folder_; } // with "/" at its end
    const QString& FilePath() const { return file_.Path(); }
    QString SideFilePath() const;
    ProjectInfo GetProjectInfo() const; // for extensions
    QString Title() const;              // the name, and the folder if another one has the same name
    QString GetImageCacheFolder() const { return folder_ + "_image_cache/"; }
    void ClearImageCache() const;
    QString GetPreviewUrl() const; // with "/" at its end

    ProjectSettings& Settings() { return settings_; }
    const ProjectSettings& Settings() const { return settings_; }
    void SetCompatibleVersion(uint16_t code, bool compatibleMode);
    bool IsActive() const { return isActive_; } // the startup project
    void SetActive(bool isActive);
    bool AsksBeforeConverting() const { return asksBeforeConverting_; }

    IProjectClasses* Classes(); // null without script support
    void RebuildClassModel();

    // The tree.
    CPjFolder& FolderOfKind(NodeType type) const { return *folders_.at(type); }
    CPjFile* FindFileNode(const QString& path) const;
    bool RevealInBookmarks(const QString& fileName);
    // These are false when the user wants to keep a document as it is.
    bool SaveDocuments();
    bool CloseDocuments();

    // Adding, in project_adding.cpp. The target is the selected node, if any. Null after a message.
    bool CanHoldPath(const QString& path) const; // not every name can be written into the files
    // The caller saves. A file without kin is of the kind that its text declares.
    CPjFile* AddFile(const QString& path, CPjNodeBase* target = nullptr, const CPjFile* kin = nullptr);
    CPjFile* AddNewFile(NodeType type, CPjNodeBase* target = nullptr, const QString& extension = {});
    bool OpenUnsaved(NodeType type, const RescuedText& text); // again, after a crash
    CPjBookmark* AddBookmark(const QString& folder, const BookmarkFilter& filter,
                             CPjNodeBase* target = nullptr);

    // The two files, in files/project_opening.cpp and files/project_saving.cpp.
    bool OpenProjectFile(const QString& path);
    bool CanReload(); // or it says why not
    bool SaveProjectFile();
    void NoteOpenDocuments() const; // in the side file, for the next start; quietly
    std::string WorkspaceText(WorkspaceFile file) const;
    bool IsChangedOutside() const { return file_.HasChanged(); } // by a colleague, or by version control
    bool IsTakenOut(const CPjFile& file) const;                  // by the same

    // Version control.
    const WorkingCopy& GetWorkingCopy() const { return workingCopy_; }
    bool IsVersioned() const {
        return workingCopy_.Kind() != VersioningKind::None && settings_.useVersioning;
    }
    void StartFolderWatch() {
        if (IsVersioned()) workingCopy_.StartWatch();
    }
    void StopFolderWatch() { workingCopy_.StopWatch(); }
    void ScanCvsEntries() { workingCopy_.Scan(); }

    CProject* OwningProject() override { return this; }
    bool CanDelete() override; // saves
    QString ItemText() const override;
    const char* ItemIcon(bool) const override { return "project"; }

private:
    friend CPjFile;
    friend class WorkspaceReader;

    FilePlace PlaceOf(const QString& storedPath);
    CPjFolder& AddRootFolder(const PjKind& kind, CPjNodeBase& parent);
    void EnsureRootFolders();
    std::unique_ptr<CPjFile> MakeFile(NodeType type);
    std::unique_ptr<CPjFile> MakeNodeFor(const QString& path); // null for an old design that cannot be read
    CPjFile& AppendNew(NodeType type, CPjNodeBase& folder, const QString& name);
    CPjNodeBase& PlaceForNew(NodeType type, CPjNodeBase* target) const;
    void MovePackages();

    enum class Opened { No, AsItIs, Converted };
    Opened ReadFiles();
    bool ReadSideFile();
    Opened ConvertIniProject();
    void ReadLinks();
    bool MakeOldCopy();
    bool SaveSharedFile();

    StoredFile file_;        // colleagues have it open too, so it has no lock
    std::string sharedText_; // the same as this designer writes it; other programs lay it out their way
    QString folder_;
    ProjectSettings settings_;
    bool isActive_ = false;
    bool asksBeforeConverting_ = true;
    std::unique_ptr<IProjectClasses> classes_;

    std::map<NodeType, CPjFolder*> folders_;
    QMultiHash<QString, CPjFile*> files_; // by their keys
    std::optional<PlaceFinder> opening_;  // while the files are read; nothing is saved then

    WorkingCopy workingCopy_{*this};
};
