#pragma once

#include "platform/base/files/descriptor.h"

#include <QLocalServer>

// There is one designer for each settings file. It holds a lock on a file beside it, which the system takes
// back however the program ends, and writes into that file where it listens, its display and its process.
class SingleInstance : public QObject {
    Q_OBJECT

public:
    enum class Role { First, HandedOver, Failed };

    // A second start gives its files to the first.
    Role Claim(const QStringList& files, QString& whyFailed);
    void Listen(const QString& privateFolder);

Q_SIGNALS:
    void Started(const QStringList& files); // once more, by somebody

private:
    void Accept();

    plat::Descriptor lock_;
    QLocalServer server_;
};
