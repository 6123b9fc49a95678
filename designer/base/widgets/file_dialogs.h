// Questions for files and folders.
#pragma once

#include <QStringList>
#include <optional>

struct FileRequest {
    QString title;
    QString folder;      // where it starts
    QString name;        // proposed, with or without a folder
    QStringList filters; // "Scripts (*.ozr *.ozx)"
    int filter = 0;      // the one chosen at first
    QString defaultExtension;
    bool staysInFolder = false; // the user cannot leave the folder and those below it
};

std::optional<QString> AskFileToOpen(const FileRequest& request);
QStringList AskFilesToOpen(const FileRequest& request);
// Asks before it overwrites.
std::optional<QString> AskFileToSave(const FileRequest& request, QString* chosenFilter = nullptr);
std::optional<QString> AskFolder(const QString& title, const QString& initialFolder);
