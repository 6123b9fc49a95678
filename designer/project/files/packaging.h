// A project as one archive.
#pragma once

#include "designer/project/model/project_settings.h"

#include <string>

class CPjFile;
class CProject;

// The archive's "project.xml".
std::string BuildOzaManifest(const ProjectSettings& settings, const QString& folder = {});

// The project's own "project.xml", which an archive has instead. Null: it has none, or may not have it.
CPjFile* FindOwnManifest(CProject& project);

// Tells how it goes in the output. After a success the project remembers the settings.
bool PackageAsOza(CProject& project, const PackingSettings& packing);

QString EncryptionModeText(int level);
