// How files and bookmarks come into a project.
#include "designer/base/files/file_kinds.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/documents/doc_base.h"
#include "designer/project/files/legacy_design.h"
#include "designer/project/files/older_format.h"
#include "designer/project/files/stored_text.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "designer/project/nodes/pj_etc_file.h"
#include "platform/base/files/plain_files.h"

namespace {

constexpr qsizetype longestNewName = 30;

// None for one that cannot be read, which the user has been told.
std::optional<NodeType> TypeOfLegacyDesign(const QString& path) {
    const std::string bytes = plat::ReadPlainFile(path.toStdString()).value_or("");
    LegacyDesignFile::Outcome outcome = ReadLegacyDesign(bytes).outcome;
    if (outcome == LegacyDesignFile::Read) {
        const LegacyDesign design = KindOfLegacyDesign(bytes);
        if (design == LegacyDesign::Dialog) return NodeType::Dialog;
        if (design == LegacyDesign::Form) return NodeType::Form;
        outcome = LegacyDesignFile::Damaged; // a part that no project holds
    }
    ReportUnreadableDesign(outcome);
    return {};
}

NodeType TypeByName(const QString& path) {
    const QString extension = GetFileExtension(path).toLower();
    if (HasScriptExtension(path) || extension == "ydf") return NodeType::OzrFile;
    if (IsImageExtension(extension)) return NodeType::Image;
    if (extension == "oza") return NodeType::Archive;
    const bool isResource =
        extension == "xml" && GetFileNameOfPath(path).startsWith("resource.", Qt::CaseInsensitive);
    return isResource ? NodeType::Resource : NodeType::EtcFile;
}

// What stands before and behind the number in a new file's name.
std::pair<QString, QString> NewName(NodeType type, const NamingRules& naming, const QString& extension) {
    const auto prefix = [&](const std::string& className) {
        const std::string rule = naming.GetObjectNaming(className);
        return QString::fromStdString(rule.empty() ? className : rule);
    };
    switch (type) {
    case NodeType::Dialog: return {prefix("Dialog"), extension};
    case NodeType::Form: return {prefix("Form"), extension};
    case NodeType::OzrFile: return {"OzrFile", ".ozr"};
    case NodeType::Package: return {"Package", ".ozr"};
    case NodeType::Resource: return {"resource.", ".xml"};
    default: return {"File", extension.isEmpty() ? ".txt" : extension};
    }
}

QString FreeName(const CPjNodeBase& folder, const std::pair<QString, QString>& pattern) {
    for (int number = 1;; number++) {
        const QString name = pattern.first + QString::number(number) + pattern.second;
        if (!folder.FindChild(name)) return name;
    }
}

} // namespace

bool CProject::CanHoldPath(const QString& path) const {
    const QString relative = RelativePath(folder_, path);
    if (!relative.contains('\\') && CanBeStored(relative)) return true;
    ShowBox(Tr("project.badFileName", path));
    return false;
}

CPjFile* CProject::AddFile(const QString& path, CPjNodeBase* target, const CPjFile* kin) {
    if (!CanHoldPath(path)) return nullptr;
    if (FindFileNode(path)) {
        CErrorMessage::ShowMessage(ProjectMessage::AlreadyInProject, path);
        return nullptr;
    }
    std::unique_ptr<CPjFile> file = MakeNodeFor(path);
    if (!file) return nullptr;
    if (kin && kin->GetNodeType() != file->GetNodeType()) {
        file = MakeFile(kin->GetNodeType());
        file->SetName(kin->GetName());
    }
    file->SetFilePath(path);
    CPjNodeBase* folder = target && !target->IsFolder() ? target->ParentNode() : target;
    if (!folder || !folder->CanContain(*file)) folder = &FolderOfKind(file->GetNodeType());
    return &folder->Append(std::move(file));
}

std::unique_ptr<CPjFile> CProject::MakeNodeFor(const QString& path) {
    std::optional<ScriptKind> kind;
    if (GetFileExtension(path).toLower() == "ydf") {
        const std::optional<NodeType> type = TypeOfLegacyDesign(path);
        if (!type) return nullptr;
        kind = {*type, StemOf(path)};
    } else if (HasScriptExtension(path) && Root().Hooks().scripts) {
        kind = Root().Hooks().scripts->DetectKind(*this, path);
    }
    std::unique_ptr<CPjFile> file = MakeFile(kind ? kind->type : TypeByName(path));
    if (kind) file->SetName(kind->name);
    return file;
}

// A package can have been an Ozr file so far: it was typed as one, or added by an earlier version.
void CProject::MovePackages() {
    IScriptSupport* scripts = Root().Hooks().scripts;
    for (CPjFile* file : Files()) {
        const bool isPlain = file->GetNodeType() == NodeType::OzrFile && !file->IsOpen();
        if (!scripts || !isPlain || !scripts->BeginsPackage(*this, file->Path())) continue;
        std::unique_ptr<CPjFile> package = MakeFile(NodeType::Package);
        package->SetFilePath(file->Path());
        file->Remove();
        FolderOfKind(NodeType::Package).Append(std::move(package));
    }
}

CPjNodeBase& CProject::PlaceForNew(NodeType type, CPjNodeBase* target) const {
    auto* folder = dynamic_cast<CPjFolder*>(target);
    const bool fits = folder && folder->GetNodeType() == NodeType::UserFolder && folder->Kind().type == type;
    return fits ? *folder : FolderOfKind(type);
}

CPjFile* CProject::AddNewFile(NodeType type, CPjNodeBase* target, const QString& extension) {
    CPjNodeBase& folder = PlaceForNew(type, target);
    const QString name = FreeName(folder, NewName(type, settings_.naming, extension));
    if (name.size() <= longestNewName) {
        CPjFile& file = AppendNew(type, folder, name);
        if (file.LoadDocument({})) {
            SaveProjectFile();
            return &file;
        }
        file.Remove();
    }
    CErrorMessage::ShowMessage(ProjectMessage::Unknown);
    return nullptr;
}

// In its file, or beside it as a new one.
bool CProject::OpenUnsaved(NodeType type, const RescuedText& text) {
    auto* file = dynamic_cast<CPjEtcFile*>(text.name.startsWith('/') ? FindFileNode(text.name) : nullptr);
    if (file && file->OpenWith(text)) return true;
    CPjFile& added = AppendNew(type, FolderOfKind(type), GetFileNameOfPath(text.name));
    file = dynamic_cast<CPjEtcFile*>(&added);
    if (file && file->OpenWith(text)) return true;
    added.Remove();
    return false;
}

CPjFile& CProject::AppendNew(NodeType type, CPjNodeBase& folder, const QString& name) {
    std::unique_ptr<CPjFile> made = MakeFile(type);
    made->SetName(name);
    if (IsVersioned()) made->UpdateVersionState(workingCopy_.Entries());
    return folder.Append(std::move(made));
}

CPjBookmark* CProject::AddBookmark(const QString& folder, const BookmarkFilter& filter, CPjNodeBase* target) {
    CPjNodeBase& place = PlaceForNew(NodeType::Bookmark, target);
    for (const CPjBookmark* other : OwnBookmarksBelow(place)) {
        if (FileKey(other->GetName()) != FileKey(folder)) continue;
        CErrorMessage::ShowMessage(ProjectMessage::AlreadyInProject, folder);
        return nullptr;
    }
    CPjBookmark& bookmark = place.Append(std::make_unique<CPjBookmark>(*this));
    bookmark.SetName(folder);
    bookmark.SetFilter(filter);
    SaveProjectFile();
    return &bookmark;
}
