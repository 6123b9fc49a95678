#pragma once

#include "designer/project/nodes/pj_node_base.h"

#include <QDateTime>

// Which files of a folder a bookmark lists.
struct BookmarkFilter {
    QString patterns{}; // with commas between them; empty for all files
    bool showsHidden = false;
    bool showsSystem = false;
};

struct ListedFile {
    QString name;
    QDateTime time;
    qint64 size;
    bool isHidden;
};

// A folder anywhere on disk. The node's name is its path.
class CPjBookmark : public CPjChild, public IObjectView {
public:
    explicit CPjBookmark(CProject& project);

    const BookmarkFilter& Filter() const { return filter_; }
    void SetFilter(const BookmarkFilter& filter);
    bool IsOfCurrentUser() const;

    std::vector<ListedFile> GetListedFiles() const;
    QString PathOf(const QString& fileName) const;
    void OpenWithShell() const;

    QString ItemText() const override;
    const char* ItemIcon(bool) const override { return KindOf(GetNodeType()).icon; }
    void ReadXml(const StoredElement& element, WorkspaceFile file) override;
    void WriteXml(StoredText& text, WorkspaceFile file) const override;

private:
    BookmarkFilter filter_;
    QString owner_;
};

// Those of other people show in the tree, but are never found. The last comes first.
std::vector<CPjBookmark*> OwnBookmarksBelow(const CPjNodeBase& folder);
