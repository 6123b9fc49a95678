// What outlives a crash: texts among the user's own data, and those in the locks of files that nobody has
// opened since.
#pragma once

class CAppRootNode;
class CProject;

// For a project that has just opened, and whose documents are back.
void OfferUnsavedFiles(CProject& project);
void NameKeptTexts(CProject& project);

// Of files that belong to no project.
void OfferLooseFiles(CAppRootNode& root);
