// Asks what to replace, and stays open while its owner does it.
#pragma once

#include "designer/editor/search/search_dialog.h"

class CReplaceDlg : public SearchDialog {
    Q_OBJECT

public:
    enum Button { FindNext, Replace, ReplaceAll, ReplaceInSelection };

    // It shows the histories anew after each button.
    CReplaceDlg(QWidget& parent, const QString& text, const History& findHistory,
                const History& replaceHistory, const SearchOptions& options);

    QString Replacement() const;

Q_SIGNALS:
    void Pressed(CReplaceDlg::Button button);

private:
    void Press(Button button);

    const History &findHistory_, &replaceHistory_;
    CHistoryCombo* replacement_;
};
