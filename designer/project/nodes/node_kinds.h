// The kinds of node in a workspace. Each kind of file, and the bookmarks, have one typed folder in a project.
#pragma once

#include <QString>
#include <span>

enum class NodeType {
    Root,
    Project,
    RootFolder,
    UserFolder,
    Dialog,
    Form,
    EtcFile,
    OzrFile,
    Bookmark,
    Package,
    Image,
    Archive,
    Resource,
};

struct PjKind {
    NodeType type;
    const char* element;       // in the workspace files
    const char* folderElement; // of its typed folder
    const char* typeName;      // for drags and document generators
    const char* icon;
    const char* folderText;
};

// In the order in which a project gets its folders.
std::span<const PjKind> PjKinds();

const PjKind& KindOf(NodeType type); // of a file or bookmark
const PjKind* KindOfElement(const QString& element);
const PjKind* KindOfFolderElement(const QString& element);
