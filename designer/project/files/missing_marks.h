// Scripts in UTF-8 without a byte-order mark: the designer knows them, the runtime reads them as Shift_JIS.
#pragma once

#include <string_view>

class CPjFile;
class CProject;

// One line for each such script, with the cure.
void ReportMissingMark(const CPjFile& file, std::string_view bytes);
void ReportMissingMarks(CProject& project); // as the files lie on the disk
