// The files that this program is writing. Small pieces wait in memory, as writing each by itself is slow;
// whoever looks at files by name, or lets others look, first sees to it that they are on the disk.
#pragma once

#include <cstdio>
#include <string>

namespace plat {

void AddWrittenFile(std::FILE& file, bool isEmptied); // by its opening
void WriteWaitingText();

// These take files that are read, too. False: some of what was written is lost, as on a full disk.
[[nodiscard]] bool CloseFile(std::FILE* file);
void CloseForNobody(std::FILE* file); // who could be told

// Whether text was lost that nobody was told of: of that file, as it is now, or of any.
bool IsTorn(const std::string& name);
bool HasLostText();

} // namespace plat
