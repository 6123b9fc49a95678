// What the tabs of the open documents say: as little as tells them apart.
#pragma once

#include <QStringList>
#include <span>

struct TabName {
    QString file, project;
    bool isWriteProtected = false;
};

struct NamedFile {
    TabName name;
    QString path; // empty for a new one
};

QStringList ShortestNames(std::span<const NamedFile> files);
