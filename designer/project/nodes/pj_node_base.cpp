#include "designer/project/nodes/pj_node_base.h"

#include "designer/project/files/stored_element.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"

#include <algorithm>

void CPjNodeBase::SetName(const QString& name) {
    if (std::exchange(name_, name) != name) UpdateTreeItem();
}

CPjNodeBase* CPjNodeBase::ParentNode() const {
    return static_cast<CPjNodeBase*>(Parent());
}

std::vector<CPjNodeBase*> CPjNodeBase::ChildNodes() const {
    std::vector<CPjNodeBase*> nodes;
    for (const auto& child : Children()) nodes.push_back(static_cast<CPjNodeBase*>(child.get()));
    return nodes;
}

CPjNodeBase* CPjNodeBase::FindChild(const QString& name) const {
    for (CPjNodeBase* child : ChildNodes())
        if (child->name_ == name) return child;
    return nullptr;
}

CPjNodeBase* CPjNodeBase::GetAncestorOfType(NodeType type) {
    CPjNodeBase* node = this;
    while (node && node->type_ != type) node = node->ParentNode();
    return node;
}

bool CPjNodeBase::Holds(const CPjNodeBase& node) const {
    return node.IsInside(*this);
}

std::vector<CPjFile*> CPjNodeBase::Files() {
    std::vector<CPjFile*> files;
    CollectFiles(files);
    std::ranges::reverse(files);
    return files;
}

void CPjNodeBase::CollectFiles(std::vector<CPjFile*>& files) {
    if (CPjFile* file = AsFile()) files.push_back(file);
    for (CPjNodeBase* child : ChildNodes()) child->CollectFiles(files);
}

CPjNodeBase& CPjNodeBase::AppendNode(std::unique_ptr<CPjNodeBase> node) {
    CPjNodeBase& added = *node;
    AddChild(std::move(node));
    if (IsInWorkspace()) Q_EMIT root_.Events().NodeAdded(&added);
    return added;
}

bool CPjNodeBase::MoveInto(CPjNodeBase& folder) {
    if (!MoveTo(folder)) return false;
    if (IsInWorkspace()) Q_EMIT root_.Events().NodeMoved(this);
    return true;
}

void CPjNodeBase::Remove() {
    if (IsInWorkspace()) Q_EMIT root_.Events().NodeRemoving(this);
    Delete();
}

void CPjNodeBase::UpdateTreeItem() {
    if (IsInWorkspace()) Q_EMIT root_.Events().NodeChanged(this);
}

void CPjNodeBase::ReadXml(const StoredElement& element, WorkspaceFile file) {
    if (file == WorkspaceFile::Project) name_ = element.Value("name");
}

void CPjNodeBase::WriteXml(StoredText& text, WorkspaceFile file) const {
    for (const CPjNodeBase* child : ChildNodes()) child->WriteXml(text, file);
}

bool CPjNodeBase::IsInWorkspace() const {
    return root_.Holds(*this);
}

CPjChild::CPjChild(NodeType type, CProject& project) : CPjNodeBase(type, project.Root()), project_(project) {}
