#pragma once

#include "designer/project/nodes/pj_node_base.h"

// A project's typed folder of one kind, or a user's folder below it.
class CPjFolder : public CPjChild {
public:
    static constexpr int deepestLevel = 256;

    CPjFolder(CProject& project, const PjKind& kind);                      // the typed folder
    CPjFolder(CProject& project, const PjKind& kind, const QString& name); // a user's

    const PjKind& Kind() const { return kind_; }

    // Whether so many more levels of folders can still be read back from the file.
    bool HasRoomFor(int levels) const;

    bool CanContain(const CPjNodeBase& node) const override;
    const char* ItemIcon(bool isExpanded) const override { return isExpanded ? "folder-open" : "folder"; }
    void WriteXml(StoredText& text, WorkspaceFile file) const override;

private:
    const PjKind& kind_;
};
