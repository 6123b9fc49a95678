// Questions of one to four fields. No value: the user cancelled.
#pragma once

#include "designer/project/model/project_settings.h"
#include "designer/project/nodes/pj_bookmark.h"

#include <optional>

std::optional<QString> AskFolderName(QWidget& parent, const char* title, const QString& name = {});

struct BookmarkAnswer {
    QString folder;
    BookmarkFilter filter;
};
// For a new bookmark, or for the filter of one that is given.
std::optional<BookmarkAnswer> AskBookmark(QWidget& parent, const CPjBookmark* bookmark = nullptr);

// The file first, then key, mode and comments.
std::optional<PackingSettings> AskPacking(QWidget& parent, const CProject& project);
