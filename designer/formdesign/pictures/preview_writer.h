// Writes the preview pictures of designs: whole or not at all, and mostly while the user goes on.
#pragma once

#include <QImage>
#include <QThreadPool>

class CAppRootNode;

class PreviewWriter : public QObject {
public:
    explicit PreviewWriter(CAppRootNode& root);

    // A null picture removes the file.
    void Write(const QImage& picture, const QString& path);
    void WriteSoon(const QImage& picture, const QString& path,
                   const QString& designPath); // tells the workspace

private:
    void TellOf(const QString& path, const QString& designPath);

    CAppRootNode& root_;
    QThreadPool thread_; // waits for its pictures when it goes
};
