#pragma once

#include "designer/project/files/stored_element.h"
#include "designer/project/model/cvs_entries.h"
#include "designer/project/nodes/pj_node_base.h"

// Fills a project from its project file, or from the side file after that.
class WorkspaceReader {
public:
    enum class Result { Failed, Read, ReadOlder };

    WorkspaceReader(CProject& project, WorkspaceFile file) : project_(project), file_(file) {}

    // The path is for messages. Those about an unusable side file are the caller's.
    Result Read(std::string_view bytes, const QString& path);
    bool CanRead(std::string_view bytes, const QString& path) const; // a project file; or it says why not

private:
    StoredElement RootOf(std::string_view bytes, const QString& path) const;
    void ReadSettings(const StoredElement& top);
    void BuildTree(const StoredElement& parentElement, CPjNodeBase& parent);
    void ApplySideEntries(const StoredElement& parentElement, CPjNodeBase& parent);
    CPjNodeBase& AddUserFolder(const StoredElement& element, CPjNodeBase& parent, const PjKind& kind);
    void AddLeaf(const StoredElement& element, CPjNodeBase& parent, NodeType type);
    void AddAgain(const StoredElement& element, NodeType type);
    bool IsOnlyHere(const CPjFile& file);

    CProject& project_;
    const WorkspaceFile file_;
    std::optional<CvsEntries> entries_; // read when the first file is missing
};
