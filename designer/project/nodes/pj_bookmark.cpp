#include "designer/project/nodes/pj_bookmark.h"

#include "designer/base/programs/launcher.h"
#include "designer/project/files/stored_text.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project_paths.h"
#include "engine/search/file_list.h"

#include <QDir>
#include <QFileInfo>

CPjBookmark::CPjBookmark(CProject& project)
    : CPjChild(NodeType::Bookmark, project), owner_(Root().UserIdentity()) {}

void CPjBookmark::SetFilter(const BookmarkFilter& filter) {
    filter_ = filter;
    UpdateTreeItem();
}

bool CPjBookmark::IsOfCurrentUser() const {
    return owner_.compare(Root().UserIdentity(), Qt::CaseInsensitive) == 0;
}

std::vector<ListedFile> CPjBookmark::GetListedFiles() const {
    std::vector<ListedFile> files;
    if (GetName().isEmpty()) return files;
    const FileTypes types(filter_.patterns.toStdString());
    const auto kinds = QDir::Files | QDir::Hidden | QDir::System;
    for (const QFileInfo& file : QDir(GetName()).entryInfoList(kinds, QDir::Name)) {
        const bool isHidden = file.fileName().startsWith('.'), isSystem = !file.isFile();
        const bool isShown = (isHidden && filter_.showsHidden) || (isSystem && filter_.showsSystem) ||
                             (!isHidden && !isSystem);
        if (isShown && !file.isDir() && types.Match(file.fileName().toStdString()))
            files.push_back({file.fileName(), file.lastModified(), file.size(), isHidden});
    }
    return files;
}

QString CPjBookmark::PathOf(const QString& fileName) const {
    return WithEndSlash(GetName()) + fileName;
}

void CPjBookmark::OpenWithShell() const {
    OpenWithDesktop(GetName());
}

QString CPjBookmark::ItemText() const {
    return GetName() + '(' + (filter_.patterns.isEmpty() ? "*.*" : filter_.patterns) + ')';
}

void CPjBookmark::ReadXml(const StoredElement& element, WorkspaceFile) {
    SetName(element.Value("name"));
    filter_ = {element.Value("filter"), element.Value("showhidden") == "true",
               element.Value("showsystem") == "true"};
    if (!element.Value("user").isEmpty()) owner_ = element.Value("user");
}

void CPjBookmark::WriteXml(StoredText& text, WorkspaceFile file) const {
    if (file != WorkspaceFile::Side) return;
    text.Empty("bookmark", {{"name", GetName()},
                            {"filter", filter_.patterns},
                            {"showhidden", StoredBool(filter_.showsHidden)},
                            {"showsystem", StoredBool(filter_.showsSystem)},
                            {"user", owner_}});
}

std::vector<CPjBookmark*> OwnBookmarksBelow(const CPjNodeBase& folder) {
    std::vector<CPjBookmark*> found;
    for (CPjNodeBase* child : folder.ChildNodes()) {
        auto* bookmark = dynamic_cast<CPjBookmark*>(child);
        if (bookmark && bookmark->IsOfCurrentUser()) found.insert(found.begin(), bookmark);
        const std::vector<CPjBookmark*> below = OwnBookmarksBelow(*child);
        found.insert(found.begin(), below.begin(), below.end());
    }
    return found;
}
