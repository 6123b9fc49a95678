// Asks what to find.
#pragma once

#include "designer/editor/search/search_dialog.h"

class QRadioButton;

class CFindDlg : public SearchDialog {
    Q_OBJECT

public:
    CFindDlg(QWidget& parent, const QString& text, const History& history, const SearchOptions& options);

    // For viewers that cannot do more.
    void OfferPlainTextOnly();
    void OfferBytesOnly();

    SearchOptions Options() const override;
    bool MarksLines() const { return marksLines_; }

private:
    void Confirm(bool marksLines);

    QRadioButton* upwards_;
    QPushButton* mark_;
    bool marksLines_ = false;
};
