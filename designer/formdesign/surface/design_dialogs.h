// The small dialogs of the surface and the object tree.
#pragma once

#include "designer/script/classes/ozr_class_manager_p.h"

#include <QDialog>

class ClassList;
class QComboBox;
class QLineEdit;
class NumberField;

class CInsChildDlg : public QDialog {
public:
    CInsChildDlg(ClassModel model, const OzrClassDescriptor& container, QWidget& parent);

    const OzrClassDescriptor* ChosenClass() const;
    int Count() const;
    void accept() override;

private:
    void MoveToMouse();

    const ClassModel model_;
    ClassList* list_;
    NumberField* count_;
};

class CSetGridDlg : public QDialog {
public:
    CSetGridDlg(QSize step, QWidget& parent);
    QSize Step() const;
    void accept() override;

private:
    NumberField *width_, *height_;
};

class AddClassDlg : public QDialog {
public:
    AddClassDlg(const OzrClassManagerP& model, QWidget& parent);

    std::string Name() const;
    std::string BaseClass() const;

private:
    QLineEdit* name_;
    QComboBox* base_;
};
