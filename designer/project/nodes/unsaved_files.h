// What outlives a crash: the texts of new files, which have no path beside which to keep them and so lie in
// the user's data folder, and those in the locks of files that nobody has opened since.
#pragma once

#include "platform/base/files/files.h"

#include <optional>
#include <string_view>

class CPjFile;
class CProject;

// The place is made at the first time. Its file goes with it, unless the program does not end properly.
// Named by its path, the file gets the text back; by its name, a new one does.
std::error_code KeepUnsavedFile(std::optional<plat::TempFile>& place, const CPjFile& file,
                                const QString& name, std::string_view bytes);

// For a project that has just opened, and whose documents are back.
void OfferUnsavedFiles(CProject& project);
void NameKeptTexts(CProject& project);
