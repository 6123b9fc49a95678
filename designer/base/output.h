// The output pane, as the rooms write to it.
#pragma once

#include <QString>

class QWidget;

enum class OutputPage { Result, Search, AccessLog, Profile };

// Numbers of the text panes' twenty colours; any other number counts as Plain.
namespace OutputStyle {
constexpr int Plain = 0, Failure = 5, Message = 8, Success = 13;
}

struct OUTPUTMSG {
    QString text;
    OutputPage page = OutputPage::Result; // Result or Search
    bool newline = true;
    int style = OutputStyle::Plain;
};

// Whose line it is, which decides its page and its colour.
enum class OutputSource { None, Tool, VersionControl, Search, Error };

class IOutput {
public:
    // Brings the pane and the page to the front, but never takes the focus.
    virtual void Output(const OUTPUTMSG& message) = 0;
    virtual void Clear(OutputPage page) = 0; // Result or Search

    // The grids belong to the test runs; their pages appear when they are handed in.
    virtual void AddPage(OutputPage page, QWidget* content) = 0;
    virtual void ShowPage(OutputPage page) = 0;

    void Line(const QString& text, int style = OutputStyle::Plain) { Output({.text = text, .style = style}); }
    void Text(const QString& text, int style = OutputStyle::Plain) {
        Output({.text = text, .newline = false, .style = style});
    }
    // A line of a program, with its own line end; an Error has none yet.
    void OnOutputLine(OutputSource source, const QString& line);

protected:
    ~IOutput() = default;
};
