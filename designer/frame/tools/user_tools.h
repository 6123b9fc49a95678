#pragma once

#include <QObject>
#include <QStringList>

struct Services;

// Splits the text into words first, so that no path can change them; then "%" and "&" become the path.
QStringList ToolArguments(const QString& argumentText, const QString& path);

// The user's own programs in the Tools menu.
class UserTools : public QObject {
public:
    explicit UserTools(const Services& services);

    // False when it could not be started or was cancelled.
    bool RunUserTool(int index, const QString& path = {});

private:
    void MakeCommands();

    const Services& services_;
};
