// A row of the watch pane's trees.
#pragma once

#include <QTreeWidget>

struct ReplyNode;

struct WATCHITEM : QTreeWidgetItem {
    enum Kind { Object, ListedObject, Frame, Variable, Symbol, Property };

    WATCHITEM(Kind itsKind, const QString& label) : QTreeWidgetItem(QStringList{label}), kind(itsKind) {}
    static WATCHITEM* Of(QTreeWidgetItem* item) { return static_cast<WATCHITEM*>(item); }
    WATCHITEM* Child(int index) const { return Of(child(index)); }
    WATCHITEM* Parent() const { return Of(parent()); }

    void Describe(const ReplyNode& element); // its class and its place
    void SetBold(bool isBold);

    // Such a row can be opened although it has no children yet.
    bool AwaitsChildren() const { return childIndicatorPolicy() == ShowIndicator; }
    void SetAwaitsChildren(bool awaits) {
        setChildIndicatorPolicy(awaits ? ShowIndicator : DontShowIndicatorWhenChildless);
    }

    const Kind kind;
    QString className, baseClass;
    QString scriptId;
    int position = 0;
    QString alias;       // the runtime's name for a row that has a label of ours
    QString path, value; // of a variable
};
