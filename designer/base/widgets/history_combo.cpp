#include "designer/base/widgets/history_combo.h"

#include "designer/base/settings/designer_settings.h"
#include "designer/base/settings/profile.h"

#include <QAbstractItemView>
#include <QCompleter>
#include <QCoreApplication>
#include <QKeyEvent>
#include <algorithm>

namespace {

QString EntryName(int index) {
    return "text" + QString::number(index);
}

} // namespace

CHistoryCombo::CHistoryCombo(QWidget* parent) : QComboBox(parent) {
    setEditable(true);
    setInsertPolicy(NoInsert);
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(28);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    // Completing in the line would turn a typed "ab" into an old "abc" at Enter.
    completer()->setCompletionMode(QCompleter::PopupCompletion);
    completer()->setCaseSensitivity(Qt::CaseSensitive);
    completer()->popup()->installEventFilter(this);
}

// While nothing is chosen among the offers, Enter is the dialog's; Qt would spend it on closing their list.
bool CHistoryCombo::eventFilter(QObject* list, QEvent* event) {
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
    if (key != Qt::Key_Return && key != Qt::Key_Enter) return false;
    auto& offers = static_cast<QAbstractItemView&>(*list);
    if (offers.selectionModel()->hasSelection()) return false;
    offers.hide();
    QCoreApplication::postEvent(this, event->clone());
    return true;
}

void CHistoryCombo::SetHistoryName(const QString& name) {
    section_ = "HistoryCombo\\" + name;
    Fill(Stored(), false);
}

History CHistoryCombo::Stored() const {
    History history;
    for (int index = std::min(GetProfileInt(section_, "Entries"), History::length); index-- > 0;)
        history.Push(GetProfileString(section_, EntryName(index)));
    return history;
}

void CHistoryCombo::SaveHistory() {
    History history = Stored();
    history.Push(currentText());
    ProfileWriter writer;
    const QStringList& texts = history.Texts();
    writer.SetInt(section_, "Entries", static_cast<int>(texts.size()));
    for (int index = 0; index < texts.size(); ++index)
        writer.SetString(section_, EntryName(index), texts[index]);
}

void CHistoryCombo::Fill(const History& history, bool selectsFirst) {
    const QString typed = currentText();
    clear();
    addItems(history.Texts());
    if (selectsFirst && count() > 0) return;
    setCurrentIndex(-1);
    setEditText(typed);
}
