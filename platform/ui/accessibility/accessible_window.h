// The accessible side of one window, and that of edit fields, whose text can be read and changed.
#pragma once

#include "platform/base/types.h"

#include <QAccessible>

namespace plat {

class AccessibleWindow : public QAccessibleInterface, public QAccessibleActionInterface {
public:
    explicit AccessibleWindow(HWND window) : window_(window) {}

    bool isValid() const override;
    QObject* object() const override { return nullptr; }
    QWindow* window() const override;
    QAccessibleInterface* parent() const override;
    QAccessibleInterface* child(int place) const override;
    int childCount() const override;
    int indexOfChild(const QAccessibleInterface* child) const override;
    QAccessibleInterface* childAt(int x, int y) const override;

    QString text(QAccessible::Text kind) const override;
    void setText(QAccessible::Text, const QString&) override {}
    QRect rect() const override;
    QAccessible::Role role() const override;
    QAccessible::State state() const override;
    void* interface_cast(QAccessible::InterfaceType type) override;

    QStringList actionNames() const override;
    void doAction(const QString& name) override;
    QStringList keyBindingsForAction(const QString&) const override { return {}; }

protected:
    const HWND window_;
};

QAccessibleInterface* MakeAccessibleEdit(HWND edit);

} // namespace plat
