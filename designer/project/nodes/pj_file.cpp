#include "designer/project/nodes/pj_file.h"

#include "designer/base/documents/document_area.h"
#include "designer/base/files/paths.h"
#include "designer/project/files/stored_text.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>

namespace {

// For a document that has only ever been a tab.
constexpr QRect firstWindowRect(0, 0, 640, 480);

} // namespace

CPjFile::CPjFile(NodeType type, CProject& project)
    : CPjChild(type, project), stored_(std::make_shared<StoredFile>(Root().GetServices().places)) {}

CPjFile::~CPjFile() {
    Project().files_.remove(key_, this);
}

bool CPjFile::IsScript() const {
    return IsDesign() || GetNodeType() == NodeType::OzrFile || GetNodeType() == NodeType::Package;
}

bool CPjFile::IsDesign() const {
    return GetNodeType() == NodeType::Form || GetNodeType() == NodeType::Dialog;
}

QString CPjFile::RelativeUrlPath() const {
    if (storedPath_.isEmpty()) return {};
    const QString& folder = Project().Folder();
    return GetRelativePath(folder, folder + QString(storedPath_).replace('\\', '/'));
}

bool CPjFile::LiesBeside() const {
    return storedPath_.contains("..") && RelativeUrlPath().startsWith("../");
}

QString CPjFile::Url() const {
    return Project().GetPreviewUrl() + UrlPathOf(RelativeUrlPath(), Project().Folder());
}

void CPjFile::SetFilePath(const QString& path) {
    if (path != Path()) SetStoredPath(RelativePath(Project().Folder(), path).replace('/', '\\'));
}

void CPjFile::SetStoredPath(const QString& storedPath) {
    storedPath_ = storedPath;
    isInProjectFile_ = false;
    const FilePlace place = Project().PlaceOf(storedPath);
    stored_->SetPath(place.path);
    if (!IsDesign()) SetName(GetFileNameOfPath(RelativeUrlPath()));
    TakeKey(place.key);
}

void CPjFile::TakeKey(const QString& key) {
    CProject& project = Project();
    project.files_.remove(key_, this);
    key_ = key;
    project.files_.insert(key_, this);
    if (project.IsVersioned()) UpdateVersionState(project.GetWorkingCopy().Entries());
    UpdateTreeItem();
}

bool CPjFile::FollowLetterCase() {
    if (!HasPath()) return false;
    const QString listed = QDir::cleanPath(Project().Folder() + RelativeUrlPath()), former = Path();
    if (listed == former && QFileInfo::exists(former)) return false;
    const FilePlace place = Project().PlaceOf(storedPath_);
    const bool isListedToo = Project().files_.contains(place.key); // this one has gone, and was another file
    if (isListedToo || !QFileInfo::exists(place.path)) return false;
    const bool isFormerThere = QFileInfo::exists(former);
    stored_->FollowPath(place.path);
    TakeKey(place.key);
    return isFormerThere;
}

void CPjFile::UpdateVersionState(const CvsEntries& entries) {
    const FileVersion now = entries.VersionOf(Path());
    if (std::exchange(version_, now) != now) UpdateTreeItem();
}

// Each path is looked up on the disk.
Document* CPjFile::FindDocument(bool onlyModified) const {
    if (!HasPath()) return nullptr;
    for (Document* each : Root().GetServices().documents.Documents())
        if ((each->IsModified() || !onlyModified) && !each->Path().isEmpty() &&
            FileKey(each->Path()) == Key())
            return each;
    return nullptr;
}

std::string CPjFile::KeptText() const {
    if (!HasPath() || FindDocument()) return {};
    const LockFile::Content lock = File().GetLock().Read().value_or(LockFile::Content());
    return lock.owner == File().UserIdentity() ? lock.text : std::string();
}

void CPjFile::ReopenDocument() {
    const QRect rect = frameRect_;
    if (rect.isEmpty() || IsOpen()) return;
    if ((QFileInfo::exists(Path()) || !KeptText().empty()) && OpenDocument())
        PlaceWindow(rect);
    else if (KeptText().empty()) // else the next start asks again
        ForgetWindow();
}

void CPjFile::ReadXml(const StoredElement& element, WorkspaceFile file) {
    CPjChild::ReadXml(element, file);
    if (file == WorkspaceFile::Project) {
        SetStoredPath(element.Value("path"));
        return SetInProjectFile();
    }
    if (element.Value("open") != "true") return;
    constexpr int farthest = 1 << 24; // so that no sum of two overflows
    const auto number = [&](const char* name) {
        return std::clamp(element.Number(name), -farthest, farthest);
    };
    frameRect_ = QRect(number("x"), number("y"), number("width"), number("height"));
}

void CPjFile::WriteXml(StoredText& text, WorkspaceFile file) const {
    if (!HasPath()) return;
    StoredAttributes attributes = OwnAttributes(file);
    if (IsDesign() || GetNodeType() == NodeType::Package)
        attributes.emplace(attributes.begin(), "name", GetName());
    attributes.emplace_back("path", storedPath_);
    if (file == WorkspaceFile::Side) {
        const QRect rect = StoredRect();
        attributes.insert(attributes.end(), {{"open", StoredBool(!rect.isEmpty())},
                                             {"x", QString::number(rect.x())},
                                             {"y", QString::number(rect.y())},
                                             {"width", QString::number(rect.width())},
                                             {"height", QString::number(rect.height())}});
        if (!isInProjectFile_) attributes.emplace_back("unsaved", StoredBool(true));
    }
    text.Empty(Kind().element, attributes);
}

QRect CPjFile::StoredRect() const {
    if (!IsOpen()) return frameRect_;
    if (const QRect window = WindowRect(); !window.isEmpty()) return window;
    return frameRect_.isEmpty() ? firstWindowRect : frameRect_;
}
