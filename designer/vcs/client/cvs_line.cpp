#include "designer/vcs/client/cvs_line.h"

#include "engine/archive/private_files.h"

#include <QDateTime>
#include <QRegularExpression>

CvsLine& CvsLine::Add(const QStringList& words) {
    arguments_ += words;
    shown_ += words;
    return *this;
}

CvsLine& CvsLine::AddOption(const QString& option, const QString& value) {
    return value.isEmpty() ? *this : Add({option}).AddQuoted(value);
}

CvsLine& CvsLine::AddShownAs(const QString& argument, const QString& shown) {
    arguments_ += argument;
    shown_ += shown;
    return *this;
}

CvsLine& CvsLine::AddNames(const QStringList& names) {
    if (!names.isEmpty()) arguments_ += "--";
    for (const QString& name : names) AddQuoted(name);
    return *this;
}

CvsLine& CvsLine::Uncompressed() {
    mayCompress_ = false;
    return *this;
}

bool IsCvsDate(const QString& text) {
    static const QRegularExpression form(R"(^(\d{4})/(\d\d?)/(\d\d?)(?: +(\d\d?):(\d\d):(\d\d))?$)");
    const QRegularExpressionMatch match = form.match(text);
    const auto number = [&](int group) { return match.captured(group).toInt(); };
    return match.hasMatch() && QDate::isValid(number(1), number(2), number(3)) &&
           QTime::isValid(number(4), number(5), number(6));
}

QString AnyCasePattern(const QString& type) {
    QString pattern = "*";
    for (const QChar letter : type.mid(1)) {
        if (letter >= 'a' && letter <= 'z')
            pattern += QString("[%1%2]").arg(letter).arg(letter.toUpper());
        else if (letter.isSpace()) // the client splits its patterns there
            pattern += '?';
        else if (QStringView(u"*?[\\").contains(letter))
            pattern += QString('\\') + letter;
        else
            pattern += letter;
    }
    return pattern;
}

namespace {

CvsLine AtRoot(const QString& root) {
    return CvsLine().AddOption("-d", root);
}

CvsLine& AddRevision(CvsLine& line, const RevisionChoice& revision) {
    return line.AddOption("-r", revision.tag).AddOption("-D", revision.date).AddIf(revision.force, "-f");
}

void Ignore(CvsLine& line, const QString& type) {
    line.Add({"-I"}).AddShownAs(AnyCasePattern(type), type);
}

void StoreAsBinary(CvsLine& line, const QString& type) {
    const QString binary = " -k 'b'";
    line.Add({"-W"}).AddShownAs(AnyCasePattern(type) + binary, '"' + type + binary + '"');
}

} // namespace

CvsLine CommitLine(const QString& comment, const QStringList& files) {
    return CvsLine().Add({"commit"}).AddOption("-m", comment.isEmpty() ? noComment : comment).AddNames(files);
}

CvsLine UpdateLine(UpdateMode mode, const RevisionChoice& revision, const QStringList& files) {
    CvsLine line;
    line.Add({"update", "-P", "-d"});
    line.AddIf(mode == UpdateMode::Overwrite, "-C").AddIf(mode == UpdateMode::Release, "-A");
    if (mode == UpdateMode::PastRevision) AddRevision(line, revision);
    return line.AddNames(files);
}

CvsLine AddLine(const QStringList& names, bool isBinary) {
    return CvsLine().Add({"add"}).AddIf(isBinary, "-kb").AddNames(names);
}

CvsLine RemoveLine(const QString& name) {
    return CvsLine().Add({"remove"}).AddNames({name});
}

CvsLine TagLine(const QString& tag, bool overwrites, bool checksFirst) {
    return CvsLine().Add({"tag"}).AddIf(overwrites, "-F").AddIf(checksFirst, "-c").AddNames({tag});
}

CvsLine DeleteTagLine(const QString& tag) {
    return CvsLine().Add({"tag", "-d"}).AddNames({tag});
}

CvsLine InitLine(const QString& root) {
    return AtRoot(root).Add({"init"}).Uncompressed();
}

CvsLine UploadLine(const QString& root, const QString& module, const UploadFilter& filter) {
    CvsLine line = AtRoot(root).Add({"import", "-I", "!"});
    for (const std::string_view name : VersionControlNames())
        line.Add({"-I", QString::fromUtf8(name.data(), static_cast<qsizetype>(name.size()))});
    Ignore(line, "*.ylm");
    line.Add({"-I", "_image_cache"});
    for (const CVSUPLOADFILTER& row : filter) {
        if (!row.isSelected) Ignore(line, row.fileType);
    }
    StoreAsBinary(line, "*.ypm");
    for (const CVSUPLOADFILTER& row : filter) {
        if (row.isSelected && row.mode == CVSUPLOADFILTER::Binary) StoreAsBinary(line, row.fileType);
    }
    return line.AddOption("-m", noComment).AddNames({module}).Add({"avendor", "arelease"});
}

CvsLine DownloadLine(const QString& root, const QString& module, const RevisionChoice& revision) {
    return AddRevision(AtRoot(root).Add({"checkout", "-P"}), revision).AddNames({module});
}

CvsLine ExportLine(const QString& root, const QString& module, const RevisionChoice& revision) {
    return AddRevision(AtRoot(root).Add({"export"}), revision).AddNames({module});
}

CvsLine LogLine(const QString& name) {
    return CvsLine().Add({"log", "-b"}).AddNames({name});
}

CvsLine DiffLine(const QString& name, const QStringList& revisions) {
    CvsLine line;
    line.Add({"diff"});
    for (const QString& revision : revisions) line.Add({"-r", revision});
    return line.AddNames({name});
}

CvsLine RevisionTextLine(const QString& pathInRepository, const QString& revision) {
    // Quietly: a heading in front of the file's bytes would hide their encoding.
    return CvsLine().Add({"-q", "checkout", "-p", "-r", revision}).AddNames({pathInRepository});
}
