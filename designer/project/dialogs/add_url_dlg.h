#pragma once

#include <QDialog>

class CHistoryCombo;

// Asks where a referenced archive lies.
class CAddUrlDlg : public QDialog {
public:
    CAddUrlDlg(const QString& url, QWidget* parent);

    QString Url() const;
    void accept() override;

private:
    CHistoryCombo* url_;
};

bool IsArchiveUrl(const QString& text);
