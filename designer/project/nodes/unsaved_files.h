// Unsaved texts from before a crash that lie among the user's own data.
#pragma once

class CAppRootNode;
class CPjFile;
class CProject;

void OfferUnsavedFiles(CProject& project); // one that has just opened, and whose documents are back
void OfferLooseFiles(CAppRootNode& root);  // of files that belong to no project

// In the lock of a file that the project does not have any more. It is then offered with the others.
void KeepTextOfFormerFile(const CPjFile& file);
