#include "designer/project/model/folder_watch.h"

#include "designer/base/texts/texts.h"

#include <sys/inotify.h>
#include <unistd.h>

#include <QDir>
#include <cstring>

namespace {

constexpr uint32_t changes = IN_MODIFY | IN_ATTRIB | IN_CREATE | IN_DELETE | IN_MOVE | IN_ONLYDIR;
constexpr int burstMilliseconds = 250;

} // namespace

FolderWatch::FolderWatch(const QString& folder, std::function<bool()> report)
    : top_(folder), events_(inotify_init1(IN_NONBLOCK | IN_CLOEXEC)) {
    if (!events_) {
        NoteGap(folder);
        return;
    }
    WatchTree(folder);
    notifier_.setSocket(events_.Get());
    notifier_.setEnabled(true);
    QObject::connect(&notifier_, &QSocketNotifier::activated, [this] { ReadEvents(); });
    pause_.setSingleShot(true);
    pause_.setInterval(burstMilliseconds);
    QObject::connect(&pause_, &QTimer::timeout, [this, report = std::move(report)] {
        if (!report()) pause_.start();
    });
}

void FolderWatch::WatchTree(const QString& folder) {
    const int number = inotify_add_watch(events_.Get(), folder.toUtf8().constData(), changes);
    if (number < 0) return NoteGap(folder);
    folders_[number] = folder;
    const QDir listing(folder);
    for (const QString& name :
         listing.entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot | QDir::NoSymLinks, QDir::NoSort))
        WatchTree(listing.filePath(name));
}

// By errno. A folder may have gone since it was listed.
void FolderWatch::NoteGap(const QString& folder) {
    const int reason = errno;
    if (reason == ENOENT || reason == ENOTDIR || !gap_.isEmpty()) return;
    gap_ = folder + ": " + (reason == ENOSPC ? Tr("project.watchLimit") : qt_error_string(reason));
}

void FolderWatch::ReadEvents() {
    char buffer[16384];
    for (ssize_t length; (length = read(events_.Get(), buffer, sizeof buffer)) > 0;) {
        for (const char* at = buffer; at < buffer + length;) {
            inotify_event event;
            std::memcpy(&event, at, sizeof event);
            const bool isNewFolder = (event.mask & IN_ISDIR) && (event.mask & (IN_CREATE | IN_MOVED_TO));
            if (isNewFolder) WatchTree(QDir(folders_.value(event.wd, top_)).filePath(at + sizeof event));
            if (event.mask & IN_Q_OVERFLOW) WatchTree(top_);
            if (event.mask & IN_IGNORED) folders_.remove(event.wd);
            at += sizeof event + event.len;
        }
    }
    if (!pause_.isActive()) pause_.start();
}
