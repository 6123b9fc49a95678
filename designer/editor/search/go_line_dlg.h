// Asks where to go: to which line, or in the binary editor to which offset.
#pragma once

#include <QDialog>
#include <optional>
#include <string_view>

class QFormLayout;
class QLineEdit;

class CGoLineDlg : public QDialog {
    Q_OBJECT

public:
    // Lines count from 1. No value unless a positive number is entered.
    static std::optional<int> Ask(QWidget& parent, int currentLine, int lineCount);
    static std::optional<QString> AskOffset(QWidget& parent);

private:
    CGoLineDlg(QWidget& parent, std::string_view fieldName);

    QFormLayout* form_;
    QLineEdit* field_;
};
