// What a project may do beyond its own files once the user has said so. Its folder may come from a stranger,
// so the answers lie in the user's own settings, by the folder.
#pragma once

#include "designer/project/model/project_reach.h"

#include <QString>
#include <vector>

class CProject;
struct ARCREFERENCE;

struct Wish {
    // To run its scripts, to use it, to have it from outside the folder, to start from there with the rights
    // of this computer's own scripts or with those of a server's, and to start it before each test run. The
    // last has no name: the other open projects, and what the user's password opens behind a redirection.
    enum Kind { Archive, Repository, File, LocalAddress, Server, Tool, Others };

    Kind kind;
    QString name;

    bool operator==(const Wish&) const = default;
};
using Wishes = std::vector<Wish>;

class ProjectConsent {
public:
    explicit ProjectConsent(const QString& folder);

    bool Covers(const Wishes& wishes) const;
    const Wishes& Refused() const { return refused_; }
    void Give(const Wishes& wishes); // without a question, for what the user has entered or chosen

    // Asks unless all of it is allowed. True: it is now.
    bool Ask(const QString& projectName, const Wishes& wishes);
    // The same, but what has been refused stays so.
    bool AskOnce(const QString& projectName, const Wishes& wishes) {
        return HasAnswered(wishes) ? Covers(wishes) : Ask(projectName, wishes);
    }
    // Once, too. A project that the user knows from earlier days has what it then had.
    void AskAtOpening(CProject& project, bool isRecent);

    // Made here, or known from days when nobody was asked what test runs share: they go on sharing all.
    QString StrangerKey() const; // empty for those
    void TakeAsOwn();
    bool MayReachOthers(const QString& projectName) {
        return isOwn_ || AskOnce(projectName, {{Wish::Others, {}}});
    }

    ProjectReach Reach() const;

private:
    bool HasAnswered(const Wishes& wishes) const;
    Wishes Known(CProject& project) const;
    void Store() const;

    QString folder_;
    int version_; // of the designer's questions; 0: it has never seen the folder
    bool isOwn_;
    Wishes allowed_, refused_;
};

Wish ArchiveOf(const CProject& project,
               const ARCREFERENCE& reference); // behind its server, if that is the project's
Wishes ArchivesOf(const CProject& project, bool inUseOnly = true);
Wishes RepositoriesOf(const CProject& project);
Wishes AddressOf(const CProject& project); // unless it is the designer's own
Wishes ToolsOf(const CProject& project);
Wishes WishesOf(const CProject& project); // all of these
Wishes FilesOutside(CProject& project);   // asked about when they are first needed
// A folder that the client would use, but nobody else can look into, is named, too.
Wishes RepositoryAt(const QString& folder, QString* hidden);
// All that a client that starts there would use.
Wishes RepositoriesBelow(const QString& folder, QString* hidden = nullptr);

bool MayLoadArchives(const CProject& project);
bool MayHaveFile(const CProject& project, const QString& path);
void AllowChosenFile(const CProject& project, const QString& path); // the user himself has named it

// A name from the project's files as a question shows it. One that breaks the line or turns it round could
// speak in the designer's name.
QString OnOneLine(const QString& name);
