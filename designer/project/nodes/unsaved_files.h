// What outlives a crash: texts among the user's own data, and those in the locks of files that nobody has
// opened since.
#pragma once

class CAppRootNode;
class CPjFile;
class CProject;

// For a project that has just opened, and whose documents are back.
void OfferUnsavedFiles(CProject& project);
void NameKeptTexts(CProject& project);

// Of a file that its project had before the crash, and has no more. The text is then offered with the others.
void KeepTextOfFormerFile(const CPjFile& file);

// And of one whose name has only got another letter case: its lock follows it.
void TakeLockOfFormerName(const CPjFile& file, const QString& formerName);

// Of files that belong to no project.
void OfferLooseFiles(CAppRootNode& root);
