#pragma once

#include "designer/project/nodes/pj_file.h"

#include <map>

class CArcExtractor;

// One part of the paths in an archive.
struct COZANode {
    QString name;
    QString memberName{}; // whole, where a member's path ends here
    size_t entry = 0;
    std::map<QString, COZANode> children{}; // by their names in lower case
};

// An archive of the project. It has no document; the object view lists its members.
class CPjOZAFile : public CPjFile, public IObjectView {
public:
    explicit CPjOZAFile(CProject& project);
    ~CPjOZAFile() override;

    bool IsEncrypted() const { return isEncrypted_; }
    const COZANode& Contents() const { return contents_; }
    QString UrlOf(const COZANode& member) const;
    std::optional<std::string> Extract(size_t entry);

    bool LoadDocument(const QString& path) override;
    bool OpenDocument() override { return false; }
    bool IsObjectViewLoaded() const override;
    bool LoadObjectView() override { return LoadDocument(Path()); }

    QString ItemText() const override;
    const char* ItemIcon(bool isExpanded) const override;
    void ReadXml(const StoredElement& element, WorkspaceFile file) override;

private:
    StoredAttributes OwnAttributes(WorkspaceFile file) const override;
    void AddEntryPath(const QString& name, size_t entry);

    std::unique_ptr<CArcExtractor> reader_;
    COZANode contents_;
    qsizetype nodes_ = 0; // in it
    QString stamp_;       // of the file that was read
    bool isEncrypted_ = false;
    bool wasTried_ = false;
};
