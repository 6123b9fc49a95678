// Texts that outlive the program's end without a lock to keep them. They lie in the user's own data folder.
#pragma once

#include <QString>
#include <string>
#include <system_error>
#include <vector>

struct Places;

struct RescuedText {
    QString project;     // its file; empty for what belongs to none
    QString kind;        // as the project file names it
    QString name;        // of a file that has been saved once, the path
    QString version;     // of that file, into which the text was typed
    std::string content; // of the editor
};

// Over the copy in that place; without one, in a new place.
std::error_code WriteRescued(const Places& places, const RescuedText& text, QString& place);

struct FoundRescue {
    QString place;
    RescuedText text;
};
// The oldest first. For no project also those of projects that are no longer in their place.
std::vector<FoundRescue> FindRescued(const Places& places, const QString& project);
