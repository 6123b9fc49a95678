#include "designer/project/files/backups.h"

#include "designer/project/model/project_paths.h"
#include "platform/base/files/last_error.h"
#include "platform/base/files/plain_files.h"

#include <QFileInfo>
#include <unistd.h>

#include <cstdio>
#include <filesystem>

std::error_code RotateBackups(const QString& path) {
    if (access(path.toUtf8().constData(), F_OK) != 0) return {};
    if (access(path.toUtf8().constData(), R_OK) != 0) return plat::LastError();
    const std::string base = (GetFolderOfPath(path) + '~' + StemOf(path) + ".bk").toStdString();
    const auto backup = [&](int number) { return base + std::to_string(number); };
    unlink(backup(4).c_str());
    for (int number = 3; number >= 1; number--)
        std::rename(backup(number).c_str(), backup(number + 1).c_str());
    const std::error_code error = CopyWhole(path, QString::fromStdString(backup(1)));
    if (error) {
        // A full disk must not eat one backup at each try.
        for (int number = 1; number <= 3; number++)
            std::rename(backup(number + 1).c_str(), backup(number).c_str());
    }
    unlink(backup(4).c_str());
    return error;
}

QString UnusedName(const QString& name, const QString& ending) {
    QString unused = name + ending;
    for (int number = 2; QFileInfo::exists(unused); number++)
        unused = name + QString::number(number) + ending;
    return unused;
}

std::error_code CopyWhole(const QString& source, const QString& target) {
    const std::string name = source.toStdString();
    std::error_code error;
    const std::optional<std::string> bytes = plat::ReadPlainFile(name, plat::noLimit, &error);
    if (!bytes) return error;
    const auto rights = static_cast<unsigned>(std::filesystem::status(name, error).permissions());
    return error ? error : plat::ReplaceFile(target.toStdString(), *bytes, (rights & 0666) | 0600);
}
