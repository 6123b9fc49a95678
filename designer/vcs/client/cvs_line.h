// The command lines of the client, without the options that every run gets.
#pragma once

#include <QStringList>
#include <vector>

// The client gets the arguments; people read the echo, with quotes in place of the list's borders.
class CvsLine {
public:
    CvsLine& Add(const QStringList& words);
    CvsLine& AddQuoted(const QString& text) { return AddShownAs(text, '"' + text + '"'); }
    CvsLine& AddOption(const QString& option, const QString& value); // nothing for an empty value
    CvsLine& AddIf(bool isWanted, const QString& option) { return isWanted ? Add({option}) : *this; }
    CvsLine& AddShownAs(const QString& argument, const QString& shown);
    CvsLine& AddNames(const QStringList& names); // none of them can pass for an option
    CvsLine& Uncompressed();

    const QStringList& Arguments() const { return arguments_; }
    bool NamesRoot() const { return arguments_.value(0) == "-d"; } // or the folder says which it is
    QString Echo() const { return shown_.join(' '); }
    bool MayCompress() const { return mayCompress_; }

private:
    QStringList arguments_, shown_;
    bool mayCompress_ = true;
};

struct RevisionChoice {
    QString tag{}, date{};
    bool force = false; // the newest one where none matches
};

enum class UpdateMode { Merge, Overwrite, PastRevision, Release };

struct CVSUPLOADFILTER {
    enum Mode { None, Text, Binary };

    bool isSelected = false;
    QString fileType; // "*.png"
    Mode mode = None;
};
using UploadFilter = std::vector<CVSUPLOADFILTER>;

constexpr const char* noComment = "no message";

bool IsCvsDate(const QString& text);         // YYYY/MM/DD, perhaps with HH:MM:SS
QString AnyCasePattern(const QString& type); // "*.[pP][nN][gG]" for "*.png"

// Without files, these two cover the whole working folder.
CvsLine CommitLine(const QString& comment, const QStringList& files);
CvsLine UpdateLine(UpdateMode mode, const RevisionChoice& revision, const QStringList& files);

CvsLine AddLine(const QStringList& names, bool isBinary = false);
CvsLine RemoveLine(const QString& name);
CvsLine TagLine(const QString& tag, bool overwrites, bool checksFirst);
CvsLine DeleteTagLine(const QString& tag);

CvsLine InitLine(const QString& root);
CvsLine UploadLine(const QString& root, const QString& module, const UploadFilter& filter);
CvsLine DownloadLine(const QString& root, const QString& module, const RevisionChoice& revision);
CvsLine ExportLine(const QString& root, const QString& module, const RevisionChoice& revision);

CvsLine LogLine(const QString& name);
CvsLine DiffLine(const QString& name, const QStringList& revisions);
CvsLine RevisionTextLine(const QString& pathInRepository, const QString& revision);
