// Names that differ in letter case only. Other systems, and archives, take one of the files for both.
#pragma once

class CProject;

// A line for those of the project's files and folders, also when it lists only one of the two.
void ReportNamesAlike(CProject& project);
