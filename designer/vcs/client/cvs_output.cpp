#include "designer/vcs/client/cvs_output.h"

#include "designer/base/texts/texts.h"
#include "designer/vcs/client/cvs_line.h"

#include <QHash>
#include <QRegularExpression>
#include <algorithm>

namespace {

QHash<QString, QString> ReadTags(const QStringList& lines, qsizetype& place) {
    QHash<QString, QString> tags;
    while (place < lines.size() && !lines[place].startsWith("symbolic names:")) ++place;
    while (++place < lines.size() && !lines[place].startsWith("keyword substitution:")) {
        QString& names = tags[lines[place].section(':', 1).trimmed()];
        names += (names.isEmpty() ? "" : " / ") + lines[place].section(':', 0, 0).trimmed();
    }
    return tags;
}

// "2003/01/02 03:04:05", or "2003-01-02 12:04:05 +0900".
QDateTime ReadTime(QStringView text) {
    const auto number = [&](int place, int length) { return text.mid(place, length).toInt(); };
    const int offset = (number(21, 2) * 60 + number(23, 2)) * (text.mid(20).startsWith('+') ? 60 : -60);
    const QDate day(number(0, 4), number(5, 2), number(8, 2));
    return QDateTime(day, QTime(number(11, 2), number(14, 2), number(17, 2)), Qt::UTC).addSecs(-offset);
}

// A comment may hold the hyphens too.
bool BeginsRevision(const QStringList& lines, qsizetype place) {
    static const QString hyphens(28, '-');
    return lines[place] == hyphens && lines.value(place + 1).startsWith("revision ") &&
           lines.value(place + 2).startsWith("date: ");
}

CvsRevision ReadRevision(const QStringList& lines, qsizetype place) {
    const QStringList facts = lines[place + 2].split(';');
    QString comment = lines.value(place + 3);
    if (comment.startsWith("branches:  ") && comment.endsWith(';')) comment = lines.value(place + 4);
    return {.number = lines[place + 1].mid(9).section('\t', 0, 0),
            .time = ReadTime(QStringView(facts[0]).mid(6)),
            .author = facts.value(1).section(':', 1).trimmed(),
            .tags = {},
            .comment = comment == noComment ? QString() : comment};
}

StyledText StyleDiffLine(const QString& line) {
    if (line.startsWith('>')) return {line, CvsStyle::Blue};
    if (line.startsWith('<')) return {line, CvsStyle::Red};
    const QString change = FormatDiffChangeLine(line);
    return change.isEmpty() ? StyledText{line, CvsStyle::Plain} : StyledText{change, CvsStyle::Green};
}

} // namespace

QStringList SplitLines(const QString& text) {
    QStringList lines = text.split('\n');
    if (lines.back().isEmpty()) lines.pop_back();
    for (QString& line : lines) {
        if (line.endsWith('\r')) line.chop(1);
    }
    return lines;
}

std::vector<CvsRevision> ReadCvsLog(const QString& output) {
    const QStringList lines = SplitLines(output);
    qsizetype place = 0;
    const QHash<QString, QString> tags = ReadTags(lines, place);
    std::vector<CvsRevision> revisions;
    for (; place < lines.size(); ++place) {
        if (!BeginsRevision(lines, place)) continue;
        CvsRevision& revision = revisions.emplace_back(ReadRevision(lines, place));
        revision.tags = tags.value(revision.number);
    }
    std::ranges::reverse(revisions);
    return revisions;
}

QString FormatDiffChangeLine(const QString& line) {
    static const QRegularExpression form(R"(^(\d+(?:,\d+)?)([acd])(\d+(?:,\d+)?))");
    const QRegularExpressionMatch match = form.match(line);
    if (!match.hasMatch()) return {};
    const QString letter = match.captured(2);
    const char* action = letter == "a"   ? "cvs.diff.added"
                         : letter == "c" ? "cvs.diff.changed"
                                         : "cvs.diff.deleted";
    return '\n' + Tr("cvs.diff.change", match.captured(1).replace(',', '-'), Tr(action),
                     match.captured(3).replace(',', '-'));
}

std::vector<StyledText> ReadCvsDiff(const QString& output) {
    std::vector<StyledText> pieces;
    for (const QString& line : SplitLines(output)) {
        const StyledText styled = StyleDiffLine(line);
        if (pieces.empty() || pieces.back().style != styled.style) pieces.push_back({{}, styled.style});
        pieces.back().text += styled.text + '\n';
    }
    return pieces;
}
