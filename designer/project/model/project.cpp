#include "designer/project/model/project.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/nodes/pj_etc_file.h"
#include "designer/project/nodes/pj_oza_file.h"
#include "engine/net/url/ozr_url.h"
#include "engine/text/ignore_case.h"

#include <algorithm>
#include <filesystem>

CProject::CProject(CAppRootNode& root)
    : CPjNodeBase(NodeType::Project, root), file_(root.GetServices().places) {}

CProject::~CProject() {
    // The nodes use the project to their end.
    while (!Children().empty()) Children().back()->Delete();
}

QString CProject::SideFilePath() const {
    return SideFileOf(FilePath(), Root().UserIdentity());
}

// As much of the folder's end as tells the two apart. Working copies mostly differ in one name.
QString CProject::Title() const {
    QStringList others;
    for (const CProject* project : Root().Projects())
        if (project != this && project->GetName() == GetName()) others << project->Folder();
    if (others.isEmpty()) return GetName();
    if (others.contains(folder_)) return GetName() + '(' + GetFileNameOfPath(FilePath()) + ')';
    qsizetype begin = folder_.size() - 1;
    do begin = folder_.lastIndexOf('/', begin - 1);
    while (begin > 0 && std::ranges::any_of(others, [&](const QString& other) {
               return other.endsWith(QStringView(folder_).mid(begin));
           }));
    return GetName() + '(' + folder_.mid(begin + 1).chopped(1) + ')';
}

bool CProject::IsTakenOut(const CPjFile& file) const {
    const std::optional<std::string> other = file_.OtherVersion();
    return other &&
           !QString::fromStdString(*other).contains("path=\"" + file.StoredPath().toHtmlEscaped() + '"');
}

ProjectInfo CProject::GetProjectInfo() const {
    const ArchiveInformation& about = settings_.information;
    return {.name = GetName(),
            .folder = folder_,
            .path = FilePath(),
            .serverUrl = settings_.targetServerUrl,
            .previewUrl = GetPreviewUrl(),
            .isChangedOutside = IsChangedOutside(),
            .isStartupProject = isActive_,
            .startupScript = settings_.startupScript,
            .company = about.company,
            .copyright = about.copyright,
            .version = about.version,
            .scriptVersion = about.scriptVersion,
            .description = about.description,
            .comment = about.comment};
}

void CProject::ClearImageCache() const {
    namespace fs = std::filesystem;
    const fs::path cache = GetImageCacheFolder().chopped(1).toStdString();
    std::error_code error, ignored;
    if (fs::is_symlink(cache, ignored)) return;
    for (fs::recursive_directory_iterator at(cache, fs::directory_options::skip_permission_denied, error),
         end;
         !error && at != end; at.increment(error))
        if (!fs::is_directory(at->symlink_status(ignored))) fs::remove(at->path(), ignored);
}

QString CProject::GetPreviewUrl() const {
    const QString& server = settings_.targetServerUrl;
    const bool isWhole = server.contains("://") || server.startsWith('/'); // or an archive on the disk
    const QString address = UrlText(WithEndSlash(isWhole ? server : "http://" + server));
    // Below the virtual host one project could stand in for the files of another, by its server or its name.
    const bool isVirtual = EqualsIgnoreCase(OzrUrl(ToNarrow(address)).GetHost(), virtualHost);
    if (!server.isEmpty() && !isVirtual) return address;
    return QString("http://%1/%2_%3/")
        .arg(virtualHost, UrlText(GetName()).replace('/', '_').replace('\\', '_'),
             QString::number(Root().GetProjectIndex(*this)));
}

void CProject::SetCompatibleVersion(uint16_t code, bool compatibleMode) {
    if (settings_.compatibleVersion == code && settings_.compatibleMode == compatibleMode) return;
    settings_.compatibleVersion = code;
    settings_.compatibleMode = compatibleMode;
    RebuildClassModel();
    for (CPjFile* file : Files()) file->OnCompatibilityChanged();
    MovePackages();
}

void CProject::SetActive(bool isActive) {
    if (std::exchange(isActive_, isActive) != isActive) UpdateTreeItem();
}

IProjectClasses* CProject::Classes() {
    if (!classes_ && Root().Hooks().scripts) classes_ = Root().Hooks().scripts->MakeClasses(*this);
    return classes_.get();
}

void CProject::RebuildClassModel() {
    if (Classes()) classes_->Rebuild();
}

CPjFile* CProject::FindFileNode(const QString& path) const {
    return files_.value(FileKey(path));
}

bool CProject::RevealInBookmarks(const QString& fileName) {
    for (CPjBookmark* bookmark : OwnBookmarksBelow(FolderOfKind(NodeType::Bookmark))) {
        Q_EMIT Root().Events().SelectionWanted(bookmark);
        for (const ListedFile& file : bookmark->GetListedFiles()) {
            if (file.name.compare(fileName, Qt::CaseInsensitive) != 0) continue;
            Q_EMIT Root().Events().ListedFileWanted(file.name);
            return true;
        }
    }
    return false;
}

bool CProject::SaveDocuments() {
    return std::ranges::all_of(Files(), &CPjFile::SaveDocument);
}

bool CProject::CloseDocuments() {
    const std::vector<CPjFile*> files = Files();
    if (!std::ranges::all_of(files, &CPjFile::CanDelete)) return false;
    for (CPjFile* file : files) file->CloseDocument();
    return true;
}

QString CProject::ItemText() const {
    return IsChangedOutside() ? Title() + '(' + Tr("project.changedOutside") + ')' : Title();
}

FilePlace CProject::PlaceOf(const QString& storedPath) {
    const QString path = folder_ + QString(storedPath).replace('\\', '/');
    return opening_ ? opening_->Find(path) : PlaceFinder().Find(path);
}

CPjFolder& CProject::AddRootFolder(const PjKind& kind, CPjNodeBase& parent) {
    return *(folders_[kind.type] = &parent.Append(std::make_unique<CPjFolder>(*this, kind)));
}

void CProject::EnsureRootFolders() {
    for (const PjKind& kind : PjKinds())
        if (!folders_.contains(kind.type)) AddRootFolder(kind, *this);
}

std::unique_ptr<CPjFile> CProject::MakeFile(NodeType type) {
    const auto& kinds = Root().Hooks().kinds;
    if (const auto row = kinds.find(type); row != kinds.end()) return row->second(*this);
    if (type == NodeType::Archive) return std::make_unique<CPjOZAFile>(*this);
    return MakeTextNode(type, *this);
}
