#pragma once

#include <QDateTime>
#include <QString>
#include <map>
#include <mutex>

// The files that a run of a script has read: what it imports, and what that imports. For any thread.
class SourceFiles {
public:
    void Note(const QString& path); // before it is read; also one that is missing
    bool HaveChanged() const;       // since each was first noted
    QDateTime LastWritten() const;  // the time of the newest

private:
    mutable std::mutex mutex_;
    std::map<QString, QString> stamps_;
};
