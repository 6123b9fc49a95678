#include "designer/project/nodes/pj_folder.h"

#include "designer/base/texts/texts.h"
#include "designer/project/files/stored_text.h"

#include <algorithm>

namespace {

int LevelsOf(const CPjNodeBase& node) {
    int below = 0;
    for (const CPjNodeBase* child : node.ChildNodes()) below = std::max(below, LevelsOf(*child));
    return node.IsFolder() ? below + 1 : 0;
}

} // namespace

CPjFolder::CPjFolder(CProject& project, const PjKind& kind)
    : CPjChild(NodeType::RootFolder, project), kind_(kind) {
    SetName(Tr(kind.folderText));
}

CPjFolder::CPjFolder(CProject& project, const PjKind& kind, const QString& name)
    : CPjChild(NodeType::UserFolder, project), kind_(kind) {
    SetName(name);
}

bool CPjFolder::HasRoomFor(int levels) const {
    for (const CPjNodeBase* node = this; node && node->IsFolder(); node = node->ParentNode()) levels++;
    return levels <= deepestLevel;
}

bool CPjFolder::CanContain(const CPjNodeBase& node) const {
    return node.GetNodeType() == NodeType::UserFolder ? HasRoomFor(LevelsOf(node))
                                                      : node.GetNodeType() == kind_.type;
}

// A folder stands in one of the two files only, but indents its children in both.
void CPjFolder::WriteXml(StoredText& text, WorkspaceFile file) const {
    if ((file == WorkspaceFile::Side) != (kind_.type == NodeType::Bookmark))
        text.Indent();
    else if (GetNodeType() == NodeType::UserFolder)
        text.Open("userfolder", {{"name", GetName()}});
    else
        text.Open(kind_.folderElement);
    CPjChild::WriteXml(text, file);
    text.Close();
}
