#pragma once

#include "designer/project/model/project_settings.h"

#include <optional>
#include <string>

class CAppRootNode;

// The file of a new project, for a device if one is given.
std::string NewWorkspaceText(const QString& name, const PROFILESET* profile);

// Makes the folder and the file in it. What the file and the user's side file held before stays in their
// backups. Returns the file's path, or nothing after a message or a No.
std::optional<QString> CreateWorkspace(const CAppRootNode& root, const QString& folder, const QString& name,
                                       const PROFILESET* profile);
