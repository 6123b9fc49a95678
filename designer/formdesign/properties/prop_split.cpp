#include "designer/formdesign/properties/prop_split.h"

#include "designer/base/commands/commands.h"
#include "designer/base/files/encodings.h"
#include "designer/base/help.h"
#include "designer/base/output.h"
#include "designer/base/services.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/base/settings/profile.h"
#include "designer/base/texts/half_width.h"
#include "designer/base/texts/texts.h"
#include "designer/editor/pane/sci_edit.h"
#include "designer/formdesign/design_objects.h"
#include "designer/formdesign/properties/prop_grid.h"
#include "designer/project/scripts/pj_design.h"

#include <QBoxLayout>
#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLabel>
#include <QRegularExpression>
#include <QStackedWidget>
#include <QTabBar>
#include <set>

namespace {

const QString section = "Settings\\PropertyView";
constexpr const char* categoryTexts[] = {"design.place",     "design.font",  "design.looks",
                                         "design.behaviour", "design.array", "design.other"};

GridRow::Editor EditorOf(const OzrPropCount& row) {
    using enum GridRow::Editor;
    if (row.designerWord & DesignerWord::colorCell && !row.choices.empty()) return Color;
    if (row.choices.size() < 2) return Text;
    return row.name == DeclaredProperty::ValueType ? FixedList : List;
}

// With the input method on, numbers and constants come in full width, and would be names.
QString WithHalfWidthNumber(const QString& text) {
    static const QRegularExpression number(R"(^([-+]?\d+(\.\d*)?|0x[\da-fA-F]+|\$\w+)$)");
    const QString half = AsHalfWidth(text);
    return number.match(half).hasMatch() ? half : text;
}

// The same goes for the quotes of a text, or for one of them.
QString WithPlainQuotes(const QString& text) {
    static const QRegularExpression quoted(R"(^["“”＂]([^"“”＂]*)["“”＂]$)");
    const QRegularExpressionMatch match = quoted.match(text);
    return match.hasMatch() ? '"' + match.captured(1) + '"' : text;
}

GridRow GridRowOf(const OzrPropCount& property) {
    GridRow row{FromUtf8(property.name), FromUtf8(property.text), FromUtf8(property.description),
                EditorOf(property)};
    if (row.editor != GridRow::Editor::Color)
        for (const std::string& choice : property.choices) row.choices << FromUtf8(choice);
    if (property.isBindable) row.isBound = property.isBound;
    row.isSet = property.isSet;
    return row;
}

std::vector<GridRow> EventRowsOf(EditedScript& script, OzrObject& object) {
    const ClassModel classes = script.Classes();
    std::vector<GridRow> rows;
    std::set<const OzrNode*> handlers;
    for (const OzrEventEntry* event : object.Class().Members().events.Rows()) {
        const OzrObject* handler = AsObject(object.FindChild(event->handler));
        const bool hasOne = handler && handler->Class().IsFunction();
        rows.push_back({FromNarrow(event->name), hasOne ? FromNarrow(handler->Name()) : QString(),
                        FromUtf8(classes->DescriptionOf(object.Class(), *event))});
        handlers.insert(handler);
    }
    for (const OzrNode* child = object.FirstChild(); child; child = child->NextSibling()) {
        const QString name = AsObject(child)->Class().IsFunction() ? FromNarrow(child->Name()) : QString();
        if (name.startsWith("on", Qt::CaseInsensitive) && !handlers.contains(child))
            rows.push_back({{}, name});
    }
    for (const EVENTINFO& each : script.Definitions()->GetEventHandlers(GetNamePath(object)))
        rows.push_back({each.event == "catch" ? "CatchEvent" : "PeekEvent", FromUtf8(each.expression)});
    return rows;
}

// A text with something else in it than a number.
bool IsOtherText(const QString& value) {
    static const QRegularExpression quoted(R"x(^"([^"]*)"$)x");
    const QRegularExpressionMatch match = quoted.match(value);
    bool isNumber = false;
    if (match.hasMatch()) match.captured(1).trimmed().toDouble(&isNumber);
    return match.hasMatch() && !match.captured(1).isEmpty() && !isNumber;
}

bool IsObjectName(const QString& text) {
    const auto isLetter = [](QChar c) { return c.isLetter() || c.unicode() > 0xFF; };
    const auto mayFollow = [&](QChar c) { return isLetter(c) || c.isDigit() || c == '_'; };
    return !text.isEmpty() && isLetter(text[0]) && std::ranges::all_of(text, mayFollow);
}

} // namespace

CPropSplit::CPropSplit(const Services& services)
    : QSplitter(Qt::Vertical), services_(services), isCategorized_(GetProfileInt(section, "PropMode") == 1) {
    setObjectName("design.propertyWindow");
    setChildrenCollapsible(false);
    addWidget(MakeGrids());
    addWidget(MakeComment());
    setStretchFactor(0, 1);
    setSizes({GetProfileInt(section, "SplitHeight", 300), GetProfileInt(section, "CommentHeight", 1)});
    setFocusProxy(properties_);
    connect(&services.settings, &DesignerSettings::Changed, this, &CPropSplit::ApplyFont);
    ApplyFont();
    Clear();
}

CPropSplit::~CPropSplit() {
    comment_->removeEventFilter(this);
    ProfileWriter writer;
    writer.SetInt(section, "PropMode", isCategorized_);
    if (!testAttribute(Qt::WA_Resized) || sizes()[0] <= 0) return;
    writer.SetInt(section, "SplitHeight", sizes()[0]);
    writer.SetInt(section, "CommentHeight", sizes()[1]); // which stays when the window has another height
}

QWidget* CPropSplit::MakeGrids() {
    properties_ = new PropGrid({"R", Tr("design.nameColumn"), Tr("design.valueColumn")});
    events_ = new PropGrid({{}, Tr("design.events"), Tr("design.handlerColumn")});
    properties_->setObjectName("design.properties");
    events_->setObjectName("design.events");
    ConnectGrids();
    stack_ = new QStackedWidget;
    for (PropGrid* grid : {properties_, events_}) stack_->addWidget(grid);
    tabs_ = MakeTabs();

    auto* grids = new QWidget;
    auto* column = new QVBoxLayout(grids);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(stack_);
    column->addWidget(tabs_);
    return grids;
}

void CPropSplit::ConnectGrids() {
    for (PropGrid* grid : {properties_, events_}) {
        grid->setContextMenuPolicy(Qt::CustomContextMenu);
        connect(grid, &QWidget::customContextMenuRequested, this,
                [this, grid](QPoint point) { ShowMenu(grid->viewport()->mapToGlobal(point)); });
    }
    connect(properties_, &PropGrid::EditBegun, this, [this] { editedObjects_ = objects_; });
    connect(properties_, &PropGrid::Edited, this, &CPropSplit::OnEdited);
    // An empty value would take the property from all the objects.
    connect(properties_, &PropGrid::BindingToggled, this, [this](const GridRow& row) {
        if (!row.value.isEmpty()) SetProperty(objects_, row, row.value, !*row.isBound);
    });
    connect(properties_, &PropGrid::JumpWanted, this, &CPropSplit::JumpToProperty);
    connect(events_, &PropGrid::JumpWanted, this, &CPropSplit::MakeOrJumpToEvent);
}

QTabBar* CPropSplit::MakeTabs() {
    auto* tabs = new QTabBar;
    tabs->setObjectName("design.propertyTabs");
    tabs->setShape(QTabBar::RoundedSouth);
    tabs->setDocumentMode(true);
    tabs->setElideMode(Qt::ElideRight);
    tabs->setUsesScrollButtons(false);
    tabs->setFocusPolicy(Qt::TabFocus);
    for (const std::string name : {"design.byName", "design.byCategory", "design.events"})
        tabs->setTabToolTip(tabs->addTab(Tr(name)), Tr(name + ".tip"));
    tabs->setCurrentIndex(isCategorized_ ? ByCategory : ByName);
    connect(tabs, &QTabBar::currentChanged, this, &CPropSplit::OnTabChanged);
    return tabs;
}

QWidget* CPropSplit::MakeComment() {
    comment_ = new CSciEdit(services_.commands);
    comment_->setObjectName("design.comment");
    comment_->setAccessibleName(Tr("design.comment"));
    comment_->setMinimumHeight(2 * fontMetrics().height());
    comment_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    comment_->Send(Sci::SCI_SETHSCROLLBAR, false);
    comment_->installEventFilter(this);
    auto* title = new QLabel(Tr("design.comment"));
    title->setIndent(4);
    auto* pane = new QWidget;
    auto* column = new QVBoxLayout(pane);
    column->setContentsMargins({});
    column->setSpacing(1);
    column->addWidget(title);
    column->addWidget(comment_, 1);
    return pane;
}

void CPropSplit::ApplyFont() {
    const EditorSettings& editor = services_.settings.editor;
    comment_->SetFont(services_.settings.Font(PaneFont::PropertyView));
    comment_->Send(Sci::SCI_SETTABWIDTH, editor.tabSize);
    comment_->Send(Sci::SCI_SETINDENT, editor.tabSize);
    comment_->Send(Sci::SCI_SETUSETABS, editor.useTab);
    comment_->Send(Sci::SCI_SETINDENTATIONGUIDES, editor.indentGuide);
}

PropGrid& CPropSplit::Shown() const {
    return tabs_->currentIndex() == Events ? *events_ : *properties_;
}

// Filling

void CPropSplit::Clear() {
    design_ = nullptr;
    objects_.clear();
    rows_.clear();
    UpdatePropertyWindow();
    UpdateEventWindow();
    UpdateComment();
}

void CPropSplit::Fill(CPjDesign& design, std::vector<OzrPropCount> rows, ColorList colors) {
    std::vector<NamePath> objects = SelectedPaths(design.Script());
    const bool areSame = &design == design_ && objects == objects_;
    design_ = &design;
    objects_ = std::move(objects);
    rows_ = std::move(rows);
    colors_ = std::move(colors);
    UpdatePropertyWindow();
    UpdateEventWindow();
    // One types on after the text has been stored.
    const bool isCurrent = comment_->Send(Sci::SCI_GETMODIFY) || comment_->GetText() == StoredComment();
    if (!areSame || !isCurrent) UpdateComment();
}

void CPropSplit::UpdatePropertyWindow() {
    std::multimap<std::pair<PropCategory, QString>, const OzrPropCount*> sorted;
    for (const OzrPropCount& row : rows_)
        sorted.emplace(
            std::pair(isCategorized_ ? row.category : PropCategory::Other, FromUtf8(row.name).toUpper()),
            &row);
    std::vector<GridRow> shown;
    std::optional<PropCategory> category;
    for (const auto& [key, row] : sorted) {
        if (isCategorized_ && std::exchange(category, row->category) != row->category)
            shown.push_back({.name = Tr(categoryTexts[size_t(row->category)]), .isHeading = true});
        shown.push_back(GridRowOf(*row));
    }
    properties_->Fill(std::move(shown), colors_);
}

void CPropSplit::UpdateEventWindow() {
    OzrObject* object = objects_.size() == 1 ? design_->Script().FindObject(objects_[0]) : nullptr;
    events_->Fill(object ? EventRowsOf(design_->Script(), *object) : std::vector<GridRow>());
}

QString CPropSplit::StoredComment() const {
    if (objects_.size() != 1) return {};
    return FromUtf8(design_->Script().Definitions()->GetObjectComment(objects_[0]).value_or(""));
}

void CPropSplit::UpdateComment() {
    comment_->SetText(StoredComment());
    comment_->Send(Sci::SCI_SETSAVEPOINT);
    comment_->setEnabled(!objects_.empty());
}

void CPropSplit::OnTabChanged(int tab) {
    EndPropertyEdit();
    stack_->setCurrentWidget(&Shown());
    setFocusProxy(&Shown());
    if (tab == Events) return;
    isCategorized_ = tab == ByCategory;
    UpdatePropertyWindow();
}

// Editing

void CPropSplit::EndPropertyEdit(const QWidget* unlessIn) {
    properties_->CommitEdit(unlessIn);
    if (!IsWithin(unlessIn, *comment_)) CommitComment();
}

void CPropSplit::StoreEdits() {
    properties_->StoreEdit();
    CommitComment();
}

// What was refused can be mended as long as the user is still at it. A click elsewhere has left it.
void CPropSplit::OnEdited(const GridRow& row, const QString& text, bool isConfirmed) {
    if (!design_) return;
    const QString value = WithPlainQuotes(IsText(row.name) ? text : WithHalfWidthNumber(text));
    const bool isTaken = CheckDeclared(row.name, value) && CheckKind(row, value) &&
                         SetProperty(editedObjects_, row, value, row.isBound == true);
    // The errors speak of what the words would be in a script.
    const bool takesText = TypeOf(row.name) == OzrDataType::String || row.name == "Value";
    if (!isTaken && takesText && !value.contains('"'))
        services_.output.Line(Tr("design.textNeedsQuotes", row.name, value), OutputStyle::Failure);
    if (!isTaken && isConfirmed) properties_->Reopen(text);
}

OzrDataType CPropSplit::TypeOf(const QString& name) const {
    const std::string narrow = ToNarrow(name);
    const OzrObject* object =
        editedObjects_.empty() ? nullptr : design_->Script().FindObject(editedObjects_[0]);
    const OzrPropertyEntry* property = object ? object->Class().FindProperty(narrow) : nullptr;
    return property ? property->type : OzrDataType::Undefined;
}

bool CPropSplit::IsText(const QString& name) const {
    return name == FromUtf8(DeclaredProperty::Name) || TypeOf(name) == OzrDataType::String;
}

// A script may say so, and gets 0.
bool CPropSplit::CheckKind(const GridRow& row, const QString& value) const {
    const OzrDataType type = TypeOf(row.name);
    const bool isColor = row.editor == GridRow::Editor::Color;
    const bool isNumber =
        type == OzrDataType::Integer || type == OzrDataType::Number || type == OzrDataType::Fixed;
    if (!(isColor || isNumber) || !IsOtherText(value)) return true;
    services_.output.Line(Tr(isColor ? "design.noColor" : "design.noNumber", row.name, value),
                          OutputStyle::Failure);
    return false;
}

bool CPropSplit::CheckDeclared(const QString& name, const QString& text) const {
    const auto isDigit = [](QChar c) { return c >= '0' && c <= '9'; };
    const char* fault = nullptr;
    if (name == FromUtf8(DeclaredProperty::Name) && !IsObjectName(text)) fault = "design.badName";
    if (name == FromUtf8(DeclaredProperty::Length) && !std::ranges::all_of(text, isDigit))
        fault = "design.badLength";
    if (fault) services_.output.Line(Tr(fault, design_->Path()) + ": " + text, OutputStyle::Failure);
    return !fault;
}

bool CPropSplit::SetProperty(const std::vector<NamePath>& objects, const GridRow& row, const QString& text,
                             bool isBound) {
    std::vector<PropertyChange> changes;
    for (const NamePath& object : objects)
        changes.push_back({object, row.name.toStdString(), {text.toStdString(), isBound}});
    return design_->Script().SetProperties(changes);
}

void CPropSplit::CommitComment() {
    if (comment_->hasFocus()) comment_->FinishComposing();
    if (!design_ || !comment_->Send(Sci::SCI_GETMODIFY)) return;
    comment_->Send(Sci::SCI_SETSAVEPOINT);
    design_->Script().SetComment(std::vector(objects_), comment_->GetText().toStdString());
}

bool CPropSplit::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::FocusOut &&
        static_cast<QFocusEvent*>(event)->reason() != Qt::PopupFocusReason)
        CommitComment();
    const bool leaves =
        event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape;
    if (leaves) Shown().setFocus();
    return leaves;
}

// Jumps, menus and help

void CPropSplit::JumpToProperty() {
    const GridRow* row = properties_->CurrentRow();
    if (row && !row->isHeading) design_->Script().ShowObjectSource({}, row->name.toStdString());
}

void CPropSplit::MakeOrJumpToEvent() {
    if (!events_->CurrentRow()) return;
    const GridRow row = *events_->CurrentRow();
    EditedScript& script = design_->Script();
    NamePath path = objects_[0];
    const OzrEventEntry* event = script.FindObject(path)->Class().FindEvent(ToNarrow(row.name));
    if (!event && !row.name.isEmpty())
        return void(script.ShowObjectSource(path, {}, row.value.toStdString()));
    const std::string function = event ? event->handler : ToNarrow(row.value);
    if (event && row.value.isEmpty() && !script.AddEventFunction(*event)) return;
    path.push_back(function);
    if (!script.Definitions()->HasDefinition(path)) path.pop_back(); // its class has it
    script.ShowObjectSource(path);
}

std::optional<CommandState> CPropSplit::StateOf(std::string_view command) {
    const GridRow* row = Shown().CurrentRow();
    if (command == "design.jump") return CommandState{row && !row->isHeading};
    if (command == "design.makeEvent") return CommandState{row != nullptr};
    // Here these keys mean the cell; the surface would take them for the selected objects.
    if (command == "edit.copy") return CommandState{row && !row->value.isEmpty()};
    if (command == "edit.delete")
        return CommandState{row && row->editor != GridRow::Editor::None &&
                            row->name != FromUtf8(DeclaredProperty::Name)};
    if (command == "edit.cut" || command == "edit.paste") return CommandState{false};
    return {};
}

void CPropSplit::Execute(std::string_view command) {
    const GridRow row = *Shown().CurrentRow();
    if (command == "edit.copy")
        QGuiApplication::clipboard()->setText(row.value);
    else if (command == "edit.delete")
        SetProperty(objects_, row, {}, false);
    else if (&Shown() == events_)
        MakeOrJumpToEvent();
    else
        JumpToProperty();
}

void CPropSplit::ShowMenu(const QPoint& screenPoint) {
    services_.commands.ShowContextMenu({&Shown() == events_ ? "design.makeEvent" : "design.jump"},
                                       screenPoint);
}

void CPropSplit::keyPressEvent(QKeyEvent* event) {
    if (IsMenuKey(*event)) return ShowMenu(mapToGlobal(keyboardMenuPlace));
    if (event->key() != Qt::Key_F1 || !Shown().CurrentRow()) return QSplitter::keyPressEvent(event);
    const OzrObject* first = design_->Script().Selection().First();
    const QString member = Shown().CurrentRow()->name;
    if (!first) return services_.help.ShowHelp(member);
    const OzrClassDescriptor& owner =
        design_->Script().Classes()->DescribedAt(first->Class().NativeClass(), member.toStdString());
    services_.help.ShowHelp(FromNarrow(owner.Name()) + '.' + member);
}
