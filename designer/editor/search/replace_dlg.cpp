#include "designer/editor/search/replace_dlg.h"

#include "designer/base/widgets/history_combo.h"

#include <QPushButton>
#include <string_view>

namespace {

constexpr std::pair<CReplaceDlg::Button, std::string_view> buttons[] = {
    {CReplaceDlg::FindNext, "search.findNext"},
    {CReplaceDlg::Replace, "search.replace"},
    {CReplaceDlg::ReplaceAll, "search.replaceAll"},
    {CReplaceDlg::ReplaceInSelection, "search.replaceInSelection"}};

void RefreshHistory(CHistoryCombo& combo, const History& history) {
    const QString text = combo.currentText();
    combo.Fill(history, false);
    combo.setEditText(text);
}

} // namespace

CReplaceDlg::CReplaceDlg(QWidget& parent, const QString& text, const History& findHistory,
                         const History& replaceHistory, const SearchOptions& options)
    : SearchDialog(parent, "search.replaceTitle", text, findHistory, options),
      findHistory_(findHistory),
      replaceHistory_(replaceHistory),
      replacement_(AddCombo("search.replacement", replaceHistory, {})) {
    for (const auto& [button, name] : buttons)
        connect(AddButton(name), &QPushButton::clicked, this, [this, pressed = button] { Press(pressed); });
    Finish();
}

QString CReplaceDlg::Replacement() const {
    return replacement_->currentText();
}

void CReplaceDlg::Press(Button button) {
    if (Text().isEmpty() || !IsShortEnough(*text_, longestText) || !IsShortEnough(*replacement_, longestText))
        return;
    Q_EMIT Pressed(button);
    RefreshHistory(*text_, findHistory_);
    RefreshHistory(*replacement_, replaceHistory_);
}
