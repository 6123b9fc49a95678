#include "designer/project/scripts/source_files.h"

#include "designer/project/model/project_paths.h"

#include <QFileInfo>
#include <algorithm>

void SourceFiles::Note(const QString& path) {
    const std::lock_guard lock(mutex_);
    stamps_.emplace(path, StampOf(path));
}

bool SourceFiles::HaveChanged() const {
    const std::lock_guard lock(mutex_);
    return std::ranges::any_of(stamps_, [](const auto& file) { return file.second != StampOf(file.first); });
}

QDateTime SourceFiles::LastWritten() const {
    const std::lock_guard lock(mutex_);
    QDateTime last;
    for (const auto& file : stamps_) last = std::max(last, QFileInfo(file.first).lastModified());
    return last;
}
