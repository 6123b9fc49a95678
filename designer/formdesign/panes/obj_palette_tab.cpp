#include "designer/formdesign/panes/obj_palette_tab.h"

#include "designer/base/commands/commands.h"
#include "designer/base/files/encodings.h"
#include "designer/base/help.h"
#include "designer/base/status_bar.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/formdesign/design_objects.h"
#include "designer/formdesign/panes/class_list.h"
#include "designer/project/model/app_root_node.h"

#include <QAction>
#include <QActionGroup>
#include <QBoxLayout>
#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QStackedWidget>
#include <QToolBar>

namespace {

enum Listing { Designable, All, Derivation };

bool IsListed(const OzrClassDescriptor& each, Listing listing) {
    if (listing == Designable) return each.Flags().inForms;
    const bool isHidden = each.Name().starts_with('_') && each.origin == ClassOrigin::BuiltIn;
    return !isHidden && !each.IsFunction() && KindOf(each) <= RowKind::Usable;
}

// The controls come first, although the engine needs its own packages before theirs.
std::vector<const OzrPackageDescriptor*> PackagesOf(const OzrClassManagerP& model) {
    static constexpr std::string_view first[] = {"Standard", "Extension3", "Extension4", "Extension5"};
    std::vector<const OzrPackageDescriptor*> packages;
    model.ForEachPackage([&](const OzrPackageDescriptor& each) { packages.push_back(&each); });
    std::ranges::stable_sort(packages, {},
                             [](const auto* each) { return std::ranges::find(first, each->name); });
    return packages;
}

std::vector<ClassRow> RowsByPackage(const OzrClassManagerP& model, Listing listing) {
    std::map<const OzrPackageDescriptor*, std::vector<ClassRow>> classes;
    model.ForEachClass([&](const OzrClassDescriptor& each) {
        if (!IsListed(each, listing)) return;
        const ClassInfo info = model.InfoOf(each);
        const std::string name = FromNarrow(each.Name()).toStdString();
        if (info.isShown)
            classes[each.package].push_back(
                {{2, name, info.description, info.iconName, &each}, KindOf(each)});
    });
    std::vector<ClassRow> rows;
    for (const OzrPackageDescriptor* package : PackagesOf(model)) {
        if (!package->api.Holds(model.ApiWord()) || !classes.contains(package)) continue;
        rows.push_back({{1, FromNarrow(package->name).toStdString(), model.DescriptionOf(*package), {}},
                        RowKind::Package});
        std::ranges::move(classes[package], std::back_inserter(rows));
    }
    return rows;
}

std::vector<ClassRow> RowsOf(const OzrClassManagerP& model, Listing listing) {
    if (listing != Derivation) return RowsByPackage(model, listing);
    std::vector<ClassRow> rows;
    for (const CLSDATA& data : model.CollectAllClassData()) rows.push_back({data, KindOf(*data.descriptor)});
    return rows;
}

QAction* AddButton(QToolBar& bar, std::string_view name, std::string_view icon) {
    QAction* button = bar.addAction(Icon(icon), Tr(name));
    button->setObjectName(FromUtf8(name));
    button->setStatusTip(button->text());
    button->setCheckable(true);
    return button;
}

} // namespace

CObjPaletteTab::CObjPaletteTab(CAppRootNode& root) : root_(root), stack_(new QStackedWidget) {
    setObjectName("design.palette");
    auto* bar = new QToolBar;
    bar->setIconSize({16, 16});
    selects_ = AddButton(*bar, "design.selectionMode", "pointer");
    selects_->setChecked(true);
    connect(selects_, &QAction::triggered, this, &CObjPaletteTab::ResetToSelectionMode);
    bar->addSeparator();
    auto* buttons = new QActionGroup(this);
    AddList(*bar, *buttons, "design.designableClasses", "classes-designable");
    AddList(*bar, *buttons, "design.allClasses", "classes-all");
    AddList(*bar, *buttons, "design.classTree", "classes-tree");
    buttons->actions().front()->setChecked(true);
    setFocusProxy(&Shown());

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(bar);
    column->addWidget(stack_);
}

void CObjPaletteTab::AddList(QToolBar& bar, QActionGroup& buttons, std::string_view name,
                             std::string_view icon) {
    ClassList* list = lists_.emplace_back(new ClassList);
    list->setObjectName(FromUtf8(name));
    list->setFrameShape(QFrame::NoFrame);
    stack_->addWidget(list);
    connect(list->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this, list] {
        if (list->Chosen()) selects_->setChecked(false);
        TellWhatToDraw();
    });
    connect(buttons.addAction(AddButton(bar, name, icon)), &QAction::triggered, this, [this, list] {
        stack_->setCurrentWidget(list);
        setFocusProxy(list);
        FillShown();
    });
}

ClassList& CObjPaletteTab::Shown() const {
    return *lists_[size_t(stack_->currentIndex())];
}

void CObjPaletteTab::FillClasses(ClassModel model) {
    if (model == model_) return;
    ResetToSelectionMode();
    for (ClassList* list : lists_) list->Fill({});
    model_ = std::move(model);
    FillShown();
}

void CObjPaletteTab::FillShown() {
    if (model_ && Shown().IsEmpty()) Shown().Fill(RowsOf(*model_, Listing(stack_->currentIndex())));
}

const OzrClassDescriptor* CObjPaletteTab::GetArmedClass() const {
    const ClassRow* row = selects_->isChecked() ? nullptr : Shown().Chosen();
    return row && row->descriptor && row->descriptor->Flags().inForms ? row->descriptor : nullptr;
}

void CObjPaletteTab::ResetToSelectionMode() {
    for (ClassList* list : lists_) list->clearSelection();
    selects_->setChecked(true);
}

// Dragging the class itself, or a double click, draws nothing.
void CObjPaletteTab::TellWhatToDraw() {
    const OzrClassDescriptor* armed = GetArmedClass();
    const QString text = armed ? Tr("design.dragToDraw", FromNarrow(armed->Name())) : QString();
    if (std::exchange(told_, text) != text) root_.GetServices().status.SetStatusText(text);
}

std::optional<CommandState> CObjPaletteTab::StateOf(std::string_view command) {
    if (command != "edit.copy" && command != "design.copyClassName") return {};
    return CommandState{Shown().Chosen() != nullptr};
}

void CObjPaletteTab::Execute(std::string_view) {
    QGuiApplication::clipboard()->setText(FromUtf8(Shown().Chosen()->name));
}

void CObjPaletteTab::ShowHelp() const {
    const ClassRow* row = Shown().Chosen();
    if (row && row->descriptor)
        ShowHelpOfClass(root_, model_, *row->descriptor);
    else if (row)
        root_.GetServices().help.ShowHelp(FromUtf8(row->name));
}

void CObjPaletteTab::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_F1) return ShowHelp();
    if (event->key() == Qt::Key_Escape) ResetToSelectionMode();
    if (IsMenuKey(*event)) return ShowMenu(mapToGlobal(keyboardMenuPlace));
    QWidget::keyPressEvent(event);
}

void CObjPaletteTab::contextMenuEvent(QContextMenuEvent* event) {
    ShowMenu(event->reason() == QContextMenuEvent::Mouse ? event->globalPos()
                                                         : mapToGlobal(keyboardMenuPlace));
}

void CObjPaletteTab::ShowMenu(const QPoint& screenPoint) {
    Shown().setFocus();
    root_.GetServices().commands.ShowContextMenu({"design.copyClassName"}, screenPoint);
}
