// What a project may do beyond its own files once the user has said so. Its folder may come from a stranger,
// so the answers lie in the user's own settings, by the folder.
#pragma once

#include "designer/project/model/project_reach.h"

#include <QString>
#include <vector>

class CProject;
struct ARCREFERENCE;

struct Wish {
    // To run its scripts, to use it, to have it from outside the folder, and to start from there with the
    // rights of this computer's own scripts.
    enum Kind { Archive, Repository, File, LocalAddress };

    Kind kind;
    QString name;

    bool operator==(const Wish&) const = default;
};
using Wishes = std::vector<Wish>;

class ProjectConsent {
public:
    explicit ProjectConsent(const QString& folder);

    bool Covers(const Wishes& wishes) const;
    void Give(const Wishes& wishes); // without a question, for what the user has entered or chosen

    // Asks unless all of it is allowed. True: it is now.
    bool Ask(const QString& projectName, const Wishes& wishes);
    // The same, but what has been refused stays so.
    bool AskOnce(const QString& projectName, const Wishes& wishes) {
        return HasAnswered(wishes) ? Covers(wishes) : Ask(projectName, wishes);
    }
    // Once, too. A project that the user knows from earlier days has what it then had.
    void AskAtOpening(CProject& project, bool isRecent);

    ProjectReach Reach() const;

private:
    bool HasAnswered(const Wishes& wishes) const;
    Wishes Known(CProject& project) const;
    void Store() const;

    QString folder_;
    bool isKnown_;
    bool isOfToday_; // else from days when files and addresses were not asked about
    Wishes allowed_, refused_;
};

Wish ArchiveOf(const CProject& project,
               const ARCREFERENCE& reference); // behind its server, if that is the project's
Wishes ArchivesOf(const CProject& project, bool inUseOnly = true);
Wishes RepositoriesOf(const CProject& project);
Wishes LocalAddressOf(const CProject& project);
Wishes WishesOf(const CProject& project); // all of these
Wishes FilesOutside(CProject& project);   // asked about when they are first needed
Wishes RepositoryAt(const QString& folder);
Wishes RepositoriesBelow(const QString& folder); // all that a client that starts there would use

bool MayLoadArchives(const CProject& project);
bool MayHaveFile(const CProject& project, const QString& path);
void AllowChosenFile(const CProject& project, const QString& path); // the user himself has named it

// A name from the project's files as a question shows it. One that breaks the line or turns it round could
// speak in the designer's name.
QString OnOneLine(const QString& name);
