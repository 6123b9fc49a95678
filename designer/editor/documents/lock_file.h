#pragma once

#include <QString>
#include <optional>
#include <string>
#include <system_error>

// The file beside an open one that tells colleagues who has it, and keeps its text for after a crash.
class LockFile {
public:
    struct Content {
        QString owner;
        std::string text;
    };

    // Also one whose name has another letter case, as the file can have in a colleague's project.
    explicit LockFile(const QString& lockedFile);

    const QString& Path() const { return path_; }
    bool Exists() const;
    std::optional<Content> Read() const;      // no value without a file, and for one that is no lock
    std::optional<QString> ReadOwner() const; // the same without the text, which may be long

    // Of two who create it at once, one gets std::errc::file_exists.
    std::error_code Create(const Content& content) const;
    std::error_code Write(const Content& content) const;
    void Delete() const;

private:
    QString lockedFile_, path_;
};
