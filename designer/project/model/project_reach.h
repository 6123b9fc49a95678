// Which files a project may have. Its folder may come from a stranger, who can list any path and lay any
// link.
#pragma once

#include <QString>
#include <string>

// Whether the name leads below the project's folder. Where that holds the user's home, as for a project file
// that was saved there, the home's hidden files are none of the project's: they are settings and keys.
bool LiesInProject(const std::string& name, const std::string& folder);

// For any thread.
class ProjectReach {
public:
    ProjectReach() = default; // nothing
    ProjectReach(const QString& folder, bool hasConsent)
        : folder_(folder.toStdString()), hasConsent_(hasConsent) {}

    // Whether one of its files is a plain one that lies in the project, behind all links, or anywhere once
    // the user has allowed that. One that is not there can still be open in an editor, or come back.
    bool MayHave(const QString& path) const;

private:
    std::string folder_;
    bool hasConsent_ = false;
};
