// Readers of what the client prints, and the numbers of what the designer says about it.
#pragma once

#include <QDateTime>
#include <QStringList>
#include <vector>

namespace CvsMessage {
constexpr int CannotOpenFile = 13, CannotStart = 403, NoRepositoryInformation = 500, LoginFailed = 501,
              AddFoldersFirst = 502;
}

// Colours of the text panes.
namespace CvsStyle {
constexpr int Plain = 0, Maroon = 4, Red = 5, Green = 8, Navy = 12, Blue = 13, Purple = 14;
}

QStringList SplitLines(const QString& text); // at LF or CR LF

struct CvsRevision {
    QString number;
    QDateTime time; // in UTC
    QString author, tags;
    QString comment; // its first line
};

std::vector<CvsRevision> ReadCvsLog(const QString& output); // the oldest first

// "5a6,7" in words; empty for a line that is no change command.
QString FormatDiffChangeLine(const QString& line);

struct StyledText {
    QString text;
    int style;
};
std::vector<StyledText> ReadCvsDiff(const QString& output); // neighbours of one style are one piece
