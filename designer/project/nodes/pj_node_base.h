#pragma once

#include "designer/base/tree_node.h"
#include "designer/project/nodes/node_kinds.h"

#include <memory>
#include <vector>

class CAppRootNode;
class CPjFile;
class CProject;
class StoredElement;
class StoredText;

// The project file is shared; the side file is one user's.
enum class WorkspaceFile { Project, Side };

// Whatever the project tree shows. Only the window thread touches nodes.
class CPjNodeBase : public TTreeNode {
public:
    NodeType GetNodeType() const { return type_; }
    const QString& GetName() const { return name_; }
    void SetName(const QString& name);

    CAppRootNode& Root() const { return root_; }
    virtual CProject* OwningProject() { return nullptr; }
    CPjNodeBase* ParentNode() const;
    std::vector<CPjNodeBase*> ChildNodes() const;
    CPjNodeBase* FindChild(const QString& name) const;
    CPjNodeBase* GetAncestorOfType(NodeType type); // or the node itself
    bool Holds(const CPjNodeBase& node) const;     // it is the node, or lies above it
    bool IsFolder() const { return type_ == NodeType::RootFolder || type_ == NodeType::UserFolder; }

    // Those at and below this node, in the order of a broadcast: the last first.
    std::vector<CPjFile*> Files();
    virtual CPjFile* AsFile() { return nullptr; }

    // These three tell the views.
    template <class Node>
    Node& Append(std::unique_ptr<Node> node) {
        return static_cast<Node&>(AppendNode(std::move(node)));
    }
    bool MoveInto(CPjNodeBase& folder);
    void Remove(); // destroys the node

    virtual bool CanContain(const CPjNodeBase&) const { return false; }

    virtual QString ItemText() const { return name_; }
    virtual const char* ItemIcon(bool isExpanded) const = 0;
    void UpdateTreeItem();

    virtual void ReadXml(const StoredElement& element, WorkspaceFile file);
    virtual void WriteXml(StoredText& text, WorkspaceFile file) const; // the children's elements

protected:
    CPjNodeBase(NodeType type, CAppRootNode& root) : type_(type), root_(root) {}

private:
    CPjNodeBase& AppendNode(std::unique_ptr<CPjNodeBase> node);
    void CollectFiles(std::vector<CPjFile*>& files);
    bool IsInWorkspace() const;

    const NodeType type_;
    CAppRootNode& root_;
    QString name_;
};

// A node inside a project.
class CPjChild : public CPjNodeBase {
public:
    CProject& Project() const { return project_; }
    CProject* OwningProject() override { return &project_; }

protected:
    CPjChild(NodeType type, CProject& project);

private:
    CProject& project_;
};

// A node that has something to show in the object view while it is selected.
class IObjectView {
public:
    virtual ~IObjectView() = default;

    virtual bool IsObjectViewLoaded() const { return true; }
    virtual bool LoadObjectView() { return true; }
    virtual void FillObjectView() {}
};
