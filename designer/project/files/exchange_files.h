// Palettes and naming rules on their way from one project to another.
#pragma once

#include "designer/project/files/stored_element.h"
#include "designer/project/model/project_settings.h"

#include <string>

// The message's code when this is no root element of a workspace, palette or naming file, or a newer one's.
std::optional<int> FaultOfRoot(const StoredElement& root);

std::string PaletteText(PaletteColors palette);
void ReadPalette(const StoredElement& root, PaletteColors& palette);
// Both imports also take a project's files. They tell of a failure by a message, and change nothing then.
bool ImportPalette(const QString& path, const QString& user, PaletteColors& palette);

using ClassNamings = std::vector<std::pair<QString, QString>>; // class and object name
ClassNamings NamingsOf(const NamingRules& rules);
void SetNamings(NamingRules& rules, const ClassNamings& namings);
std::string NamingText(const ClassNamings& namings);
ClassNamings ReadNamings(const StoredElement& root);
std::optional<ClassNamings> ImportNamings(const QString& path);

bool IsGoodObjectName(const QString& name);
