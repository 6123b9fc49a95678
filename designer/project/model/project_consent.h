// What a project may do beyond its own files once the user has said so. Its folder may come from a stranger,
// so the answers lie in the user's own settings, by the folder.
#pragma once

#include <QString>
#include <vector>

class CProject;
struct ARCREFERENCE;

struct Wish {
    enum Kind { Archive, Repository, File }; // to run its scripts, to use it, and to pack it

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
    // The same for a project that opens, which asks once only. One that the user knows from earlier days has
    // what it then had.
    void AskAtOpening(const CProject& project, bool isRecent);

private:
    bool HasAnswered(const Wishes& wishes) const;
    void Store() const;

    QString folder_;
    bool isKnown_;
    Wishes allowed_, refused_;
};

Wish ArchiveOf(const CProject& project,
               const ARCREFERENCE& reference); // behind its server, if that is the project's
Wishes ArchivesOf(const CProject& project, bool inUseOnly = true);
Wishes RepositoriesOf(const CProject& project);
Wishes WishesOf(const CProject& project); // all of these
Wishes RepositoryAt(const QString& folder);
Wishes RepositoriesBelow(const QString& folder); // all that a client that starts there would use

bool MayLoadArchives(const CProject& project);

// A name from the project's files as a question shows it. One that breaks the line or turns it round could
// speak in the designer's name.
QString OnOneLine(QString name);
