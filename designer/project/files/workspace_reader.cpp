#include "designer/project/files/workspace_reader.h"

#include "designer/base/settings/designer_settings.h"
#include "designer/base/texts/texts.h"
#include "designer/project/files/exchange_files.h"
#include "designer/project/files/setting_rows.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/message_codes.h"
#include "designer/project/model/project.h"
#include "designer/project/nodes/unsaved_files.h"

#include <QFileInfo>
#include <algorithm>

namespace {

bool IsTooDeep(const StoredElement& element, int level = 0) {
    const std::vector<StoredElement> children = element.Children();
    if (level > CPjFolder::deepestLevel) return !children.empty() || element.Name() == "userfolder";
    return std::ranges::any_of(children,
                               [&](const StoredElement& child) { return IsTooDeep(child, level + 1); });
}

} // namespace

StoredElement WorkspaceReader::RootOf(std::string_view bytes, const QString& path) const {
    int badLine = 0;
    const StoredElement root = StoredElement::Parse(bytes, &badLine).First("YoxDesigner");
    const StoredElement top = root.First("project");
    std::optional<int> fault = FaultOfRoot(root);
    if (!fault && (!top || IsTooDeep(top.First("files")))) fault = ProjectMessage::BadFormat;
    if (!fault) return root;
    if (file_ == WorkspaceFile::Side) return {};
    if (badLine == 0) return CErrorMessage::ShowMessage(*fault, {}, path), StoredElement();
    // Mostly a conflict, which version control leaves to the user.
    if (AskChoice(Tr("project.badLine", path, badLine), {Tr("project.openAsText"), Tr("project.cancel")},
                  1) == 0)
        project_.Root().OpenFileAtLine(path, {.number = badLine});
    return {};
}

bool WorkspaceReader::CanRead(std::string_view bytes, const QString& path) const {
    return static_cast<bool>(RootOf(bytes, path));
}

WorkspaceReader::Result WorkspaceReader::Read(std::string_view bytes, const QString& path) {
    const StoredElement root = RootOf(bytes, path);
    if (!root) return Result::Failed;
    const StoredElement top = root.First("project"), files = top.First("files");
    const bool isOlder = root.Value("fileversion") < currentFileVersion;
    if (isOlder && !CErrorMessage::Ask(ProjectMessage::ConvertOlder, path)) return Result::Failed;

    // The name is taken from the shared file alone, or everybody's side file would undo a renaming.
    project_.ReadXml(top, file_);
    if (const std::optional<QString> startup = top.Attribute("startup"))
        project_.SetActive(startup == "true");
    ReadSettings(top);
    ReadRows(top, {NamingRow(project_.Settings().naming)});
    if (file_ == WorkspaceFile::Project)
        BuildTree(files, project_);
    else
        ApplySideEntries(files, project_);
    project_.EnsureRootFolders();
    return isOlder ? Result::ReadOlder : Result::Read;
}

// A project file written by hand can name the tools that the user's side file has, too. They run once, in the
// user's order.
void WorkspaceReader::ReadSettings(const StoredElement& top) {
    const std::vector<USERTOOL>& known = project_.Root().Settings().userTools;
    std::vector<PreTestTool>& tools = project_.Settings().preTestTools;
    std::vector<PreTestTool> earlier = std::exchange(tools, {});
    ReadRows(top, SideFileRows(project_.Settings()));
    for (PreTestTool& tool : tools) tool.TakeNameFrom(known);
    std::erase_if(earlier, [&](const PreTestTool& each) {
        const int place = each.PlaceIn(known);
        return std::ranges::any_of(tools, [&](const PreTestTool& tool) {
            return tool == each || (place >= 0 && tool.PlaceIn(known) == place);
        });
    });
    tools.insert(tools.begin(), earlier.begin(), earlier.end());
}

void WorkspaceReader::BuildTree(const StoredElement& parentElement, CPjNodeBase& parent) {
    const auto* folder = dynamic_cast<CPjFolder*>(&parent);
    for (const StoredElement& element : parentElement.Children()) {
        const QString name = element.Name();
        if (const PjKind* kind = KindOfElement(name)) {
            AddLeaf(element, parent, kind->type);
            BuildTree(element, parent);
        } else if (const PjKind* folderKind = KindOfFolderElement(name)) {
            // Bookmarks are the side file's, which replaces their folder with all that is in it.
            if (folderKind->type != NodeType::Bookmark)
                BuildTree(element, project_.AddRootFolder(*folderKind, parent));
        } else if (name == "userfolder" && folder) {
            BuildTree(element, AddUserFolder(element, parent, folder->Kind()));
        }
    }
}

void WorkspaceReader::ApplySideEntries(const StoredElement& parentElement, CPjNodeBase& parent) {
    const PjKind& bookmarks = KindOf(NodeType::Bookmark);
    for (const StoredElement& element : parentElement.Children()) {
        const QString name = element.Name();
        if (name == bookmarks.folderElement) {
            if (&parent != &project_) continue;
            project_.FolderOfKind(NodeType::Bookmark).Remove();
            ApplySideEntries(element, project_.AddRootFolder(bookmarks, project_));
        } else if (name == "userfolder") {
            ApplySideEntries(element, AddUserFolder(element, parent, bookmarks));
        } else if (name == bookmarks.element) {
            AddLeaf(element, parent, NodeType::Bookmark);
        } else if (CPjFile* file = project_.files_.value(project_.PlaceOf(element.Value("path")).key)) {
            file->ReadXml(element, WorkspaceFile::Side);
        } else if (const PjKind* kind = KindOfElement(name)) {
            AddAgain(element, kind->type);
        }
    }
}

CPjNodeBase& WorkspaceReader::AddUserFolder(const StoredElement& element, CPjNodeBase& parent,
                                            const PjKind& kind) {
    return parent.Append(std::make_unique<CPjFolder>(project_, kind, element.Value("name")));
}

void WorkspaceReader::AddLeaf(const StoredElement& element, CPjNodeBase& parent, NodeType type) {
    std::unique_ptr<CPjNodeBase> leaf;
    if (type == NodeType::Bookmark)
        leaf = std::make_unique<CPjBookmark>(project_);
    else
        leaf = project_.MakeFile(type);
    parent.Append(std::move(leaf)).ReadXml(element, WorkspaceFile::Project);
}

// The repository lacks it, or what was changed in it.
bool WorkspaceReader::IsOnlyHere(const CPjFile& file) {
    if (file.LiesBeside() || !QFileInfo::exists(project_.Folder() + "CVS")) return false;
    if (!entries_) entries_.emplace().Scan(project_.Folder());
    return !entries_->IsCommitted(file.Path());
}

// The project file has another name for the file, or none: it comes from another branch, or from a colleague.
// A file that was added meanwhile has only missed its save, and nobody can have taken out what only this user
// has.
void WorkspaceReader::AddAgain(const StoredElement& element, NodeType type) {
    std::unique_ptr<CPjFile> file = project_.MakeFile(type);
    file->SetName(element.Value("name"));
    file->SetStoredPath(element.Value("path"));
    const bool isOurs = element.Value("unsaved") == "true" || IsOnlyHere(*file);
    if (!isOurs || !QFileInfo::exists(file->Path())) return KeepTextOfFormerFile(*file);
    CPjFile& added = project_.FolderOfKind(type).Append(std::move(file));
    added.ReadXml(element, WorkspaceFile::Side);
    project_.Root().Output().Line(Tr("project.addedAgain", added.Path()));
}
