#include "designer/project/dialogs/project_obj_name_page.h"

#include "designer/base/texts/texts.h"
#include "designer/base/widgets/file_dialogs.h"
#include "designer/project/model/project.h"

#include <QBoxLayout>
#include <QFormLayout>
#include <QHeaderView>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QTableWidget>

namespace {

enum Column { classColumn, descriptionColumn, nameColumn, columnCount };
constexpr int acceptedNameRole = Qt::UserRole;

QTableWidgetItem* FixedCell(const QString& text, const QIcon& icon = {}) {
    auto* cell = new QTableWidgetItem(icon, text);
    cell->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
    cell->setToolTip(text);
    return cell;
}

} // namespace

CProjectObjNamePage::CProjectObjNamePage(CProject& project)
    : SettingsPage(project), grid_(new QTableWidget(0, columnCount)) {
    grid_->setObjectName("ClassGrid");
    grid_->setHorizontalHeaderLabels(
        {Tr("project.classColumn"), Tr("project.descriptionColumn"), Tr("project.nameColumn")});
    grid_->horizontalHeader()->setSectionResizeMode(descriptionColumn, QHeaderView::Stretch);
    grid_->horizontalHeader()->setHighlightSections(false);
    grid_->verticalHeader()->hide();
    grid_->verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 8);
    grid_->setSelectionMode(QAbstractItemView::SingleSelection);
    grid_->setTabKeyNavigation(false);
    grid_->setWordWrap(false);
    FillClassGrid();
    const NamingRules& rules = project.Settings().naming;
    ShowNames(NamingsOf(rules));
    connect(grid_, &QTableWidget::itemChanged, this, &CProjectObjNamePage::CheckName);

    auto* form = new QFormLayout;
    form->setFieldGrowthPolicy(QFormLayout::FieldsStayAtSizeHint);
    AddField(*form, "project.startNumber", start_ = new NumberField(rules.start, 0, 63335));
    AddField(*form, "project.numberDigits", digits_ = new NumberField(rules.digits, 0, 10));
    auto* column = new QVBoxLayout(this);
    column->addWidget(grid_, 1);
    column->addLayout(form);
    column->addLayout(NewRow({NewButton("project.resetNames", [this] { ShowNames({}); }), nullptr,
                              NewButton("project.importNames", [this] { ImportNamingRules(); }),
                              NewButton("project.exportNames", [this] { ExportNamingRules(); })}));
    setFocusProxy(grid_);
}

void CProjectObjNamePage::Store() {
    NamingRules& rules = project_.Settings().naming;
    rules.start = start_->Whole();
    rules.digits = digits_->Whole();
    SetNamings(rules, ShownNames());
}

void CProjectObjNamePage::FillClassGrid() {
    if (!project_.Classes()) return;
    for (const NameableClass& each : project_.Classes()->NameableClasses()) {
        const int row = grid_->rowCount();
        grid_->insertRow(row);
        grid_->setItem(row, classColumn, FixedCell(each.name, each.icon));
        grid_->setItem(row, descriptionColumn, FixedCell(each.description));
        grid_->setItem(row, nameColumn, new QTableWidgetItem);
    }
    grid_->resizeColumnToContents(classColumn);
    grid_->setColumnWidth(nameColumn, fontMetrics().height() * 9);
    grid_->setCurrentCell(0, nameColumn);
}

void CProjectObjNamePage::CheckName(QTableWidgetItem* cell) {
    if (isFilling_) return;
    const QScopedValueRollback filling(isFilling_, true);
    if (IsGoodObjectName(cell->text())) return cell->setData(acceptedNameRole, cell->text());
    cell->setText(cell->data(acceptedNameRole).toString());
    Refuse(*grid_, "project.badObjectName");
}

void CProjectObjNamePage::ShowNames(const ClassNamings& namings) {
    NamingRules rules;
    SetNamings(rules, namings);
    const QScopedValueRollback filling(isFilling_, true);
    for (int row = 0; row < grid_->rowCount(); row++) {
        const QString name = QString::fromStdString(
            rules.GetObjectNaming(grid_->item(row, classColumn)->text().toStdString()));
        grid_->item(row, nameColumn)->setText(name);
        grid_->item(row, nameColumn)->setData(acceptedNameRole, name);
    }
}

ClassNamings CProjectObjNamePage::ShownNames() const {
    ClassNamings namings;
    for (int row = 0; row < grid_->rowCount(); row++)
        namings.emplace_back(grid_->item(row, classColumn)->text(), grid_->item(row, nameColumn)->text());
    return namings;
}

void CProjectObjNamePage::ImportNamingRules() {
    const auto path = AskFileToOpen(
        RequestFor("project.importNames", {{"project.namingFiles", "ycs"}, {"project.projectFiles", "ypm"}},
                   project_.Folder()));
    if (!path) return;
    if (const std::optional<ClassNamings> namings = ImportNamings(*path)) ShowNames(*namings);
}

void CProjectObjNamePage::ExportNamingRules() {
    const QString name = ProposedFileName(project_.GetName(), "export", "ycs");
    if (const auto path = AskFileToSave(
            RequestFor("project.exportNames", {{"project.namingFiles", "ycs"}}, project_.Folder(), name)))
        (void)WriteOrReport(*path, NamingText(ShownNames()));
}
