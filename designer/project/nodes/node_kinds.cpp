#include "designer/project/nodes/node_kinds.h"

#include <algorithm>

namespace {

constexpr PjKind kinds[] = {
    {NodeType::Dialog, "dialog", "dlgfolder", "dialog", "dialog", "project.dialogFolder"},
    {NodeType::Form, "form", "formfolder", "form", "form", "project.formFolder"},
    {NodeType::EtcFile, "file", "filefolder", "etcfile", "text-file", "project.fileFolder"},
    {NodeType::OzrFile, "ozrfile", "ozrfolder", "ozrfile", "script", "project.ozrFolder"},
    {NodeType::Bookmark, "bookmark", "bmfolder", "bookmark", "bookmark-folder", "project.bookmarkFolder"},
    {NodeType::Package, "package", "pkgfolder", "package", "package", "project.packageFolder"},
    {NodeType::Image, "image", "imgfolder", "image", "image", "project.imageFolder"},
    {NodeType::Archive, "ozafile", "ozafolder", "ozafile", "archive", "project.archiveFolder"},
    {NodeType::Resource, "resource", "resfolder", "resfile", "resource", "project.resourceFolder"},
};

const PjKind* Find(const char* PjKind::* column, const QString& element) {
    const auto found = std::ranges::find_if(
        kinds, [&](const PjKind& kind) { return element == QLatin1String(kind.*column); });
    return found == std::end(kinds) ? nullptr : found;
}

} // namespace

std::span<const PjKind> PjKinds() {
    return kinds;
}

const PjKind& KindOf(NodeType type) {
    return *std::ranges::find(kinds, type, &PjKind::type);
}

const PjKind* KindOfElement(const QString& element) {
    return Find(&PjKind::element, element);
}

const PjKind* KindOfFolderElement(const QString& element) {
    return Find(&PjKind::folderElement, element);
}
