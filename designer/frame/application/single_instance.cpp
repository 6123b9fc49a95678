#include "designer/frame/application/single_instance.h"

#include "designer/base/files/paths.h"
#include "designer/base/texts/texts.h"
#include "platform/base/files/settings.h"

#include <QDataStream>
#include <QDeadlineTimer>
#include <QLocalSocket>
#include <QThread>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace {

constexpr int patienceMs = 10000, lookAgainMs = 50;

// One person can have several desktops on a machine: at its own screen, and from afar. Each "ssh -X" brings
// another number, also from the same screen.
QString Desktop() {
    const QString display = qEnvironmentVariable("DISPLAY");
    return display.startsWith(':') ? display.section('.', 0, 0) : display.section(':', 0, -2);
}

bool HandOver(const QString& socketName, const QStringList& files) {
    QLocalSocket socket;
    socket.connectToServer(socketName);
    if (!socket.waitForConnected(patienceMs)) return false;
    QDataStream stream(&socket);
    stream << files;
    while (socket.bytesToWrite() > 0) {
        if (!socket.waitForBytesWritten(patienceMs)) return false;
    }
    return true;
}

} // namespace

SingleInstance::Role SingleInstance::Claim(const QStringList& files, QString& whyFailed) {
    const QString name =
        QString::fromStdString(plat::SettingsFileName(plat::SettingsOwner::User)) + ".designer";
    (void)CreateFolderTree(GetFolderOfPath(name)); // opening tells
    lock_ = plat::Descriptor(open(name.toUtf8(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
    if (!lock_) {
        whyFailed = name + ": " + qt_error_string();
        return Role::Failed;
    }
    // The first may be just starting, or just ending.
    for (const QDeadlineTimer end(patienceMs); !end.hasExpired(); QThread::msleep(lookAgainMs)) {
        if (flock(lock_.Get(), LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) {
            std::ignore = ftruncate(lock_.Get(), 0); // what the last one has written
            return Role::First;
        }
        const QStringList first =
            QString::fromStdString(ReadFileToString(name, true).value_or("")).split('\n');
        if (first.size() == 3 && first[1] != Desktop()) {
            whyFailed = Tr("start.elsewhere", first[1], first[2]);
            return Role::Failed;
        }
        if (HandOver(first[0], files)) return Role::HandedOver;
    }
    whyFailed = Tr("start.noAnswer");
    return Role::Failed;
}

void SingleInstance::Listen(const QString& privateFolder) {
    connect(&server_, &QLocalServer::newConnection, this, &SingleInstance::Accept);
    const QString name = privateFolder + "/starts";
    const QByteArray place = QStringList{name, Desktop(), QString::number(getpid())}.join('\n').toUtf8();
    const bool listens = server_.listen(name) &&
                         plat::WriteAll(lock_.Get(), {place.constData(), static_cast<size_t>(place.size())});
    if (!listens) qWarning("A second start cannot reach this one.");
}

void SingleInstance::Accept() {
    while (QLocalSocket* socket = server_.nextPendingConnection()) {
        connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
        connect(socket, &QLocalSocket::readyRead, this, [this, socket] {
            QDataStream stream(socket);
            QStringList files;
            stream.startTransaction();
            stream >> files;
            if (stream.commitTransaction()) Q_EMIT Started(files);
        });
    }
}
