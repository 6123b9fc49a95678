#pragma once

#include <QComboBox>

class History;

// A field that offers what was entered before, minding letter case.
class CHistoryCombo : public QComboBox {
    Q_OBJECT

public:
    explicit CHistoryCombo(QWidget* parent = nullptr);

    // For a history of its own in the settings.
    void SetHistoryName(const QString& name);
    void SaveHistory();

    // For one that its owner keeps.
    void Fill(const History& history, bool selectsFirst);

protected:
    bool eventFilter(QObject* list, QEvent* event) override;

private:
    History Stored() const;

    QString section_ = "HistoryCombo\\Default";
};
