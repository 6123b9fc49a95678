#pragma once

#include "designer/project/model/cvs_entries.h"

#include <memory>

class CProject;
class FolderWatch;

enum class VersioningKind { None, Local, PasswordServer };

// A project's folder under version control: of which kind it is, and the states of its files.
class WorkingCopy {
public:
    explicit WorkingCopy(CProject& project);
    ~WorkingCopy();

    VersioningKind Kind() const { return kind_; }
    void FindKind();

    const CvsEntries& Entries() const { return entries_; }
    const FileVersion& VersionOfProject() const { return projectVersion_; } // of its file
    void Scan();                                                            // and tells the nodes

    void StartWatch(); // scans, now and whenever something is written
    void StopWatch();

private:
    void ReportGap();

    CProject& project_;
    VersioningKind kind_ = VersioningKind::None;
    CvsEntries entries_;
    FileVersion projectVersion_;
    std::unique_ptr<FolderWatch> watch_;
    bool hasReportedGap_ = false;
};
