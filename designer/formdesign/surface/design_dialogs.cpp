#include "designer/formdesign/surface/design_dialogs.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/number_field.h"
#include "designer/formdesign/panes/class_list.h"
#include "engine/vm/machine/script_class.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>
#include <QScreen>

namespace {

// "+" before the item class lets a container hold plain values too, "*" also its own kind.
std::vector<ClassRow> RowsFor(const OzrClassManagerP& model, const OzrClassDescriptor& container) {
    const char mark = container.Row().itemClass ? *container.Row().itemClass : 0;
    std::vector<std::string> tops = {container.item->Name()};
    if (mark == '*') tops.push_back(container.Name());
    if (mark == '*' || mark == '+') tops.insert(tops.end(), {"Number", "String", "Date"});
    std::vector<ClassRow> rows;
    for (const std::string& name : tops)
        if (const OzrClassDescriptor* top = model.FindClass(name))
            for (const CLSDATA& data : model.CollectClassData(*top))
                rows.push_back({data, KindOf(*data.descriptor)});
    return rows;
}

NumberField* NewStepField(int step) {
    constexpr int finest = 2, coarsest = 64;
    auto* field = new NumberField(step, finest, coarsest);
    field->setSuffix(' ' + Tr("design.pixels"));
    return field;
}

} // namespace

CInsChildDlg::CInsChildDlg(ClassModel model, const OzrClassDescriptor& container, QWidget& parent)
    : QDialog(&parent), model_(std::move(model)), list_(new ClassList), count_(new NumberField(1, 1, 100)) {
    setWindowTitle(Tr("design.insertChildTitle"));
    NameField(*list_, "design.childClasses");
    list_->Fill(RowsFor(*model_, container));
    auto* label = new QLabel(Tr("design.childClasses"));
    label->setBuddy(list_);
    auto* form = new QFormLayout;
    AddField(*form, "design.childCount", count_);
    QDialogButtonBox* buttons = MakeDialogButtons(*this);
    QPushButton* ok = buttons->button(QDialogButtonBox::Ok);
    ok->setText(Tr("design.insert"));
    ok->setEnabled(false);
    connect(list_->selectionModel(), &QItemSelectionModel::selectionChanged, ok,
            [this, ok] { ok->setEnabled(ChosenClass() && ChosenClass()->factory); });
    connect(list_, &QTreeView::doubleClicked, ok, &QPushButton::click);
    list_->ChooseFirstUsable();

    auto* column = new QVBoxLayout(this);
    column->addWidget(label);
    column->addWidget(list_);
    column->addLayout(form);
    column->addWidget(buttons);
    resize(fontMetrics().height() * QSize(32, 20));
    MoveToMouse();
}

void CInsChildDlg::MoveToMouse() {
    constexpr int inset = 64;
    const QRect room = screen()->availableGeometry();
    const auto place = [](int mouse, int last) {
        return std::min(mouse >= inset ? mouse - inset : mouse, last);
    };
    move(place(QCursor::pos().x(), room.right() + 1 - width()),
         place(QCursor::pos().y(), room.bottom() + 1 - height()));
}

const OzrClassDescriptor* CInsChildDlg::ChosenClass() const {
    return list_->Chosen() ? list_->Chosen()->descriptor : nullptr;
}

int CInsChildDlg::Count() const {
    return count_->Whole();
}

void CInsChildDlg::accept() {
    if (!RefusesNumber(*this)) QDialog::accept();
}

CSetGridDlg::CSetGridDlg(QSize step, QWidget& parent)
    : QDialog(&parent), width_(NewStepField(step.width())), height_(NewStepField(step.height())) {
    setWindowTitle(Tr("design.gridTitle"));
    auto* form = new QFormLayout(this);
    form->addRow(new QLabel(Tr("design.gridStep")));
    AddField(*form, "design.gridWidth", width_);
    AddField(*form, "design.gridHeight", height_);
    form->addRow(MakeDialogButtons(*this));
}

void CSetGridDlg::accept() {
    if (!RefusesNumber(*this)) QDialog::accept();
}

QSize CSetGridDlg::Step() const {
    return {width_->Whole(), height_->Whole()};
}

AddClassDlg::AddClassDlg(const OzrClassManagerP& model, QWidget& parent)
    : QDialog(&parent), name_(new QLineEdit), base_(new QComboBox) {
    setWindowTitle(WithoutMnemonic(Tr("design.addClass")));
    base_->setEditable(true); // the package's own classes are in no model
    for (const CLSDATA& row : model.CollectAllClassData())
        if (IsExtensible(*row.descriptor)) base_->addItem(Icon(row.iconName), FromUtf8(row.name));
    base_->model()->sort(0);
    base_->setCurrentIndex(base_->findText("Record")); // its objects can be declared
    QDialogButtonBox* buttons = MakeDialogButtons(*this);
    const auto check = [this, buttons] {
        buttons->button(QDialogButtonBox::Ok)->setEnabled(!Name().empty() && !BaseClass().empty());
    };
    connect(name_, &QLineEdit::textChanged, this, check);
    connect(base_, &QComboBox::editTextChanged, this, check);
    check();
    auto* form = new QFormLayout(this);
    AddField(*form, "design.className", name_);
    AddField(*form, "design.baseClass", base_);
    form->addRow(buttons);
}

std::string AddClassDlg::Name() const {
    return name_->text().trimmed().toStdString();
}

std::string AddClassDlg::BaseClass() const {
    return base_->currentText().trimmed().toStdString();
}
