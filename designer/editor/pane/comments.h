// Comment marks around the selection or the caret's line, and comments that a generator writes.
#pragma once

#include "designer/editor/pane/sci_view.h"

void CommentSelection(SciView& pane);
void UncommentSelection(SciView& pane);

// Above the line, and indented like it.
void InsertCommentLines(SciView& pane, int line, std::string_view comment);
