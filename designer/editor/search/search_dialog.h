// What the dialogs for find, replace and find in files share: fields and options left, buttons right.
#pragma once

#include "designer/editor/search/search_state.h"

#include <QDialog>
#include <string_view>

class CHistoryCombo;
class QCheckBox;
class QFormLayout;
class QHBoxLayout;
class QPushButton;
class QVBoxLayout;

class SearchDialog : public QDialog {
    Q_OBJECT

public:
    QString Text() const;
    virtual SearchOptions Options() const;

    void KeepClearOf(const QRect& place); // on the screen: moves below it, or above

protected:
    static constexpr int longestText = 256;

    // An empty text proposes the latest of the history.
    SearchDialog(QWidget& parent, std::string_view title, const QString& text, const History& history,
                 const SearchOptions& options);

    CHistoryCombo* AddCombo(std::string_view name, const History& history, const QString& text);
    QCheckBox* AddOption(std::string_view name, bool isChecked);
    QPushButton* AddButton(std::string_view name); // the first answers Enter
    void Finish();                                 // adds Cancel, and orders the fields for Tab

    // False, after a message, when the field holds more.
    bool IsShortEnough(CHistoryCombo& field, int limit);

    QFormLayout* fields_;
    QHBoxLayout* middle_; // the options, and what stands beside them
    CHistoryCombo* text_;
    QCheckBox *wholeWord_, *matchCase_, *isExpression_, *wraps_, *hasEscapes_;

private:
    QVBoxLayout *boxes_, *buttons_;
    SearchOptions given_;
};
