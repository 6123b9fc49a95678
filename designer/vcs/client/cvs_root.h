// Where a repository is, and whether its password is known.
#pragma once

#include <QString>
#include <optional>
#include <string>

struct CvsSettings;

QString LocalRoot(const QString& folder);
QString RootOf(const CvsSettings& settings);
bool IsPasswordRoot(const QString& root);

struct RootAccount {
    QString user, host; // the host with its port
};
RootAccount AccountOf(const QString& passwordRoot);

// From the folder "CVS" beside the path.
std::optional<QString> ReadCvsRoot(const QString& path);
QString ReadCvsRepository(const QString& path); // empty after a message

// The client's password file.
std::string LoginLine(const QString& root, const QString& password);
bool HoldsLogin(const QString& passwordFileText, const QString& root);
