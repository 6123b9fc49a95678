#include "designer/base/widgets/icon_select_dlg.h"

#include "designer/base/widgets/dialog_parts.h"

#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QListWidget>
#include <algorithm>

namespace {

// Japanese letters are as high as their line: without more room the lines touch.
QString WithRoomBetweenLines(const QString& text) {
    return "<p style=\"line-height:130%\">" + text.toHtmlEscaped().replace('\n', "<br>") + "</p>";
}

} // namespace

CIconSelectDlg::CIconSelectDlg(const QString& title, QWidget* parent)
    : QDialog(parent), list_(new QListWidget), description_(new QLabel) {
    setWindowTitle(title);
    const int line = fontMetrics().lineSpacing();
    list_->setViewMode(QListView::IconMode);
    list_->setMovement(QListView::Static);
    list_->setResizeMode(QListView::Adjust);
    list_->setIconSize({32, 32});
    list_->setSpacing(6);
    list_->setWordWrap(true);
    list_->setMinimumSize(line * 42, line * 11);
    description_->setObjectName("description");
    description_->setTextFormat(Qt::RichText);
    description_->setWordWrap(true);
    description_->setAlignment(Qt::AlignTop);
    description_->setMinimumHeight(line * 6);
    auto* column = new QVBoxLayout(this);
    column->addWidget(list_, 1);
    column->addWidget(description_);
    column->addWidget(MakeDialogButtons(*this));
    connect(list_, &QListWidget::currentItemChanged, this, [this](const QListWidgetItem* item) {
        if (item) description_->setText(WithRoomBetweenLines(item->data(Qt::UserRole).toString()));
    });
    connect(list_, &QListWidget::itemDoubleClicked, this, &QDialog::accept);
}

void CIconSelectDlg::AddItem(const QIcon& icon, const QString& name, const QString& description) {
    const int line = fontMetrics().lineSpacing();
    // Only the name of the chosen item is highlighted, so its icon must keep its colours.
    QIcon steady(icon.pixmap(list_->iconSize()));
    steady.addPixmap(icon.pixmap(list_->iconSize()), QIcon::Selected);
    auto* item = new QListWidgetItem(steady, name, list_);
    item->setData(Qt::UserRole, QString(description).remove('\r'));
    item->setSizeHint({line * 9, 40 + line * 2});
    if (list_->count() == 1) list_->setCurrentItem(item);
}

int CIconSelectDlg::ChosenIndex() const {
    return std::max(list_->currentRow(), 0);
}
