// Texts that outlive the program's end without a lock to keep them. They lie in the user's own data folder.
#pragma once

#include "platform/base/files/files.h"

#include <QDateTime>
#include <QString>
#include <optional>
#include <string>
#include <vector>

struct Places;

struct RescuedText {
    QString project; // its file; empty for what belongs to none
    QString kind;    // as the project file names it
    QString name;    // of a file that has been saved once, the path
    std::string bytes;
    QDateTime time = {}; // when its copy was written; long ago when its file's folder is another one now
};

// Its copy goes with it, unless the program does not end properly.
class RescueCopy {
public:
    std::error_code Write(const Places& places, const RescuedText& text);
    void Drop() { place_.reset(); }

private:
    std::optional<plat::TempFile> place_;
};

// For a text that no document holds. FindRescued finds it like the others.
std::error_code KeepForOffer(const Places& places, const RescuedText& text);

struct FoundRescue {
    QString place;
    RescuedText text;
};
// For no project also those of projects that are no longer in their place.
std::vector<FoundRescue> FindRescued(const Places& places, const QString& project);
