// Whether the user knows who has made a project. Its folder may come from a stranger, so until he says yes,
// it gets no more than its own files. The answer lies in his own settings, by the folder.
#pragma once

#include <QString>

class CProject;

class ProjectConsent {
public:
    explicit ProjectConsent(const QString& folder);

    bool IsGiven() const { return answer_ == yes || (isOwn_ && !IsRefused()); }
    bool IsRefused() const { return answer_ == no; }
    void Give() { Store(yes); }

    // Asks unless it is given. True: it is now.
    bool Ask(const QString& projectName);
    // The same, but what has been refused stays so.
    bool AskOnce(const QString& projectName) { return !IsRefused() && Ask(projectName); }
    // When the project opens. One that the user knows from days when nobody was asked is his own.
    void AskAtOpening(CProject& project, bool isRecent);

    // What test runs share goes to projects that were made here, or are known from those days.
    QString StrangerKey() const; // empty for those
    void TakeAsOwn();

private:
    static constexpr char yes[] = "yes", no[] = "no";
    void Store(const QString& answer);

    QString folder_, answer_;
    bool isKnown_, isOwn_;
};

bool HasOwnAddress(const CProject& project); // to start from, in place of the designer's
bool HasTools(const CProject& project);      // to start before each test run
bool HasFilesOutside(CProject& project);
bool WantsMore(CProject& project); // any of these, archives or version control
bool MayHaveFile(const CProject& project, const QString& path);

// A name from the project's files as a question shows it. One that breaks the line or turns it round could
// speak in the designer's name.
QString OnOneLine(const QString& name);
