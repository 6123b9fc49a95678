#pragma once

#include "platform/base/files/descriptor.h"

#include <QHash>
#include <QSocketNotifier>
#include <QTimer>
#include <functional>

// Tells when something is written in a folder or below it: once for a burst of writes, on the window thread.
class FolderWatch {
public:
    // A report that answers false is made again a little later.
    FolderWatch(const QString& folder, std::function<bool()> report);

    bool IsWorking() const { return !folders_.isEmpty(); }
    const QString& Gap() const { return gap_; } // the first folder that is not watched, and why; or empty

private:
    void WatchTree(const QString& folder);
    void NoteGap(const QString& folder);
    void ReadEvents();

    QString top_, gap_;
    plat::Descriptor events_;
    QHash<int, QString> folders_;
    QSocketNotifier notifier_{QSocketNotifier::Read};
    QTimer pause_;
};
