// What gives all dialogs and panes the same looks.
#pragma once

#include <QLabel>
#include <string_view>

class QDialog;
class QDialogButtonBox;
class QFormLayout;
class QListWidget;

// OK and Cancel, wired to the dialog.
QDialogButtonBox* MakeDialogButtons(QDialog& dialog);

// Names the field, for tests and screen readers, and gives it the text "NAME.tip", if there is one, as its
// tool tip.
void NameField(QWidget& field, std::string_view name);

// A row with the text NAME as its label.
void AddField(QFormLayout& form, std::string_view name, QWidget* field);

// The grey line that says what would fill an empty place.
class HintLabel : public QLabel {
public:
    explicit HintLabel(const QString& text, QWidget* parent = nullptr);

protected:
    void paintEvent(QPaintEvent* event) override;
};

// Paints such a line, for views that are empty.
void PaintHint(QWidget& surface, const QString& text);
QListWidget* NewHintedList(const QString& hint); // does so by itself
