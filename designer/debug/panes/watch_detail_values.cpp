// Questions about the watched rows, and their answers.
#include "designer/base/texts/texts.h"
#include "designer/debug/panes/watch_detail_grid.h"

#include <QRegularExpression>

namespace {

constexpr QColor classColor(0x9a, 0x73, 0xd8); // tells an object from a value that looks like one

void DeleteChildren(QTreeWidgetItem& row) {
    qDeleteAll(row.takeChildren());
}

bool IsRow(const ReplyNode& element) {
    return element.name == "node" || element.name == "property";
}

} // namespace

QString CWatchDetailGrid::GetRowPath(const WATCHITEM& row) {
    return row.Parent() ? GetRowPath(*row.Parent()) + '.' + UpToBlank(row.text(0)) : row.text(0);
}

// A variable that holds an element stands for its array when an index follows.
QString CWatchDetailGrid::WithVariableResolved(const QString& path) const {
    static const QRegularExpression endOfName(R"([.\[]|$)");
    const qsizetype end = path.indexOf(endOfName);
    const WATCHITEM* found = context_.findVariable(path.left(end));
    if (!found || found->path.isEmpty()) return path;
    const QString variable = found->path, rest = path.mid(end);
    const bool replacesIndex = rest.startsWith('[') && variable.endsWith(']');
    return (replacesIndex ? variable.left(variable.lastIndexOf('[')) : variable) + rest;
}

void CWatchDetailGrid::Evaluate(WATCHITEM& row) {
    if (row.text(0).isEmpty()) return;
    // The runtime would make an object for "undefined", too.
    const WATCHITEM* variable = row.Parent() ? nullptr : context_.findVariable(row.text(0));
    if (variable && variable->className.isEmpty() && !variable->value.isEmpty())
        return ShowNoObject(row, variable->value);
    lastQuestion_ = lastQuestion_ % INT_MAX + 1;
    if (context_.run.RequestEvaluation(WithVariableResolved(GetRowPath(row)), lastQuestion_))
        asked_[lastQuestion_] = indexFromItem(&row);
    else
        ShowNoObject(row, Tr("watch.unknown"));
}

// Open rows below are asked for when their parents' answers show that they are still there.
void CWatchDetailGrid::RequestValues() {
    asked_.clear();
    for (int i = 0; i < topLevelItemCount(); i++) Evaluate(SymbolAt(i));
}

void CWatchDetailGrid::ForgetValues() {
    asked_.clear();
    for (int i = 0; i < topLevelItemCount(); i++)
        if (!SymbolAt(i).text(0).isEmpty()) ShowNoObject(SymbolAt(i), Tr("watch.unknown"));
}

void CWatchDetailGrid::FillPropertyRows(const ReplyNode& evaluation) {
    WATCHITEM* row = WATCHITEM::Of(itemFromIndex(asked_.take(evaluation.Number("data"))));
    if (!row) return;
    if (std::ranges::none_of(evaluation.children, IsRow)) return ShowNoObject(*row, Tr("watch.missing"));
    const ReplyNode* object = evaluation.Find("pathnode");
    if (object) ShowObject(*row, *object);
    if (!object) row->setText(1, {});
    row->SetAwaitsChildren(false);
    MergeChildren(*row, evaluation);
}

void CWatchDetailGrid::MergeChildren(WATCHITEM& row, const ReplyNode& evaluation) {
    QHash<QString, int> left; // of the old rows, by name
    for (int i = 0; i < row.childCount(); i++) left[row.child(i)->text(0)]++;
    const auto deleteAt = [&](int index) {
        const std::unique_ptr<QTreeWidgetItem> deleted(row.takeChild(index));
        left[deleted->text(0)]--;
    };
    int index = 0;
    for (const ReplyNode& element : evaluation.children) {
        if (!IsRow(element)) continue;
        const QString name = element["name"];
        const auto kind = element.name == "node" ? WATCHITEM::Object : WATCHITEM::Property;
        const auto fits = [&] { return row.child(index)->text(0) == name && row.Child(index)->kind == kind; };
        while (left.value(name) > 0 && !fits()) deleteAt(index);
        if (left.value(name) > 0)
            left[name]--;
        else
            row.insertChild(index, new WATCHITEM(kind, name));
        FillChild(*row.Child(index++), element);
    }
    while (row.childCount() > index) deleteAt(row.childCount() - 1);
}

void CWatchDetailGrid::FillChild(WATCHITEM& child, const ReplyNode& element) {
    child.setToolTip(0, GetRowPath(child).toHtmlEscaped().prepend("<nobr>"));
    if (child.kind == WATCHITEM::Property) {
        child.value = element["value"];
        return child.setText(1, QString(child.value).replace('\n', ' ').remove('\r'));
    }
    if (child.baseClass != element["baseClass"]) child.setIcon(0, context_.IconOfClass(element["baseClass"]));
    ShowObject(child, element);
    if (child.isExpanded()) return Evaluate(child);
    DeleteChildren(child);
    child.SetAwaitsChildren(true);
}

void CWatchDetailGrid::ShowObject(WATCHITEM& row, const ReplyNode& element) {
    row.Describe(element);
    row.setText(1, "[ " + row.className + " ]");
    row.setForeground(1, classColor);
}

void CWatchDetailGrid::ShowNoObject(WATCHITEM& row, const QString& text) {
    DeleteChildren(row);
    row.SetAwaitsChildren(false);
    row.Describe({});
    row.setText(1, text);
    row.setData(1, Qt::ForegroundRole, {});
}
