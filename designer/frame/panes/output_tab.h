#pragma once

#include "designer/base/commands/command_target.h"
#include "designer/base/output.h"

#include <QTabWidget>
#include <QTimer>
#include <map>
#include <vector>

class Commands;
class CSciEdit;
struct DesignerSettings;

// The output pane: results, search hits, and the pages that the test runs bring.
class COutputTab : public QTabWidget, public IOutput {
    Q_OBJECT

public:
    COutputTab(Commands& commands, const DesignerSettings& settings);

    void Output(const OUTPUTMSG& message) override;
    void Clear(OutputPage page) override;
    void AddPage(OutputPage page, QWidget* content) override;
    void ShowPage(OutputPage page) override;

    QString GetText(OutputPage page); // of Result or Search
    void TagJump(int step);           // 0: the caret's line

Q_SIGNALS:
    void PaneWanted();
    void JumpWanted(const QString& line);
    void JumpedToHit(const QStringList& hits, int chosen); // follows JumpWanted on the page of the search

private:
    // Lines of one page and colour that wait for the next paint.
    struct Run {
        OutputPage page;
        int style;
        QString text;
    };

    void AddTextPage(OutputPage page, Commands& commands);
    CSciEdit* TextPane(OutputPage page) const;
    CSciEdit* CurrentTextPane() const;
    void ApplyFont();
    void Flush();

    const DesignerSettings& settings_;
    std::map<OutputPage, QWidget*> pages_;
    std::vector<Run> waiting_;
    QTimer flush_;
};
