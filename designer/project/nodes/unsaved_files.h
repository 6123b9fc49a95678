// Unsaved texts from before a crash that lie among the user's own data.
#pragma once

class CAppRootNode;
class CProject;

void OfferUnsavedFiles(CProject& project); // one that has just opened, and whose documents are back
void OfferLooseFiles(CAppRootNode& root);  // of files that belong to no project
