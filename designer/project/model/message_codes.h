// The numbered messages that projects show.
#pragma once

#include "designer/base/texts/error_message.h"

#include <QString>
#include <system_error>

namespace ProjectMessage {
enum : int {
    BadFormat = 0,
    NewerVersion = 1,
    NoBackup = 5,
    Unknown = 12,
    CannotOpenFile = 13,
    Internal = 14,
    AlreadyInProject = 101,
    EncryptedArchive = 103,
    ReadOnlyProject = 105,
    Locked = 106,
    CannotOpenProject = 107,
    ConvertOlder = 109,
    DeleteFolder = 110,
    OpenedByOther = 201,
    StopRunToEdit = 205,
};
}

inline QString ReasonOf(const std::error_code& error) {
    return QString::fromStdString(error.message());
}

// The message's own text has no place for the path.
inline void ReportProjectFileError(const QString& path, const std::error_code& error) {
    CErrorMessage::ShowMessage(ProjectMessage::CannotOpenProject, {}, path + ": " + ReasonOf(error));
}
