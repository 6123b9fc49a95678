// Asks what to find, runs yoxgrep and shows its lines in the output's search tab.
#pragma once

#include "designer/editor/editor_context.h"

// The dialog proposes the text and, if it exists, the folder.
void FindInFiles(EditorContext& context, const QString& text, const QString& folder);
