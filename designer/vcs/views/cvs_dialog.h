// What the dialogs of version control share.
#pragma once

#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/path_edit.h"
#include "designer/vcs/client/cvs_line.h"

#include <QCheckBox>
#include <QDialog>
#include <QFormLayout>
#include <QLineEdit>
#include <QRadioButton>

// A form above two buttons. Fields are named after their texts.
class CvsDialog : public QDialog {
public:
    void accept() override;

protected:
    CvsDialog(std::string_view title, QWidget* parent, std::string_view okText = "cvs.run");

    // False keeps the dialog open.
    virtual bool OnOK() { return true; }

    // They add a row to the present form.
    QLineEdit* AddText(std::string_view name, int limit, const QString& text = {});
    PathEdit* AddPath(std::string_view name, PathEdit::Kind kind, const QString& path = {}, int limit = 256);
    QCheckBox* AddCheck(std::string_view name, bool isChecked = false);
    QRadioButton* AddRadio(std::string_view name, bool isChecked = false);
    void AddFact(std::string_view name, const QString& text);
    void BeginGroup(std::string_view name); // its form is the present one from now on
    QFormLayout& Form() const { return *form_; }
    void EnableRows(std::initializer_list<QWidget*> fields, bool isEnabled);

    struct RevisionFields {
        QLineEdit *tag = nullptr, *date = nullptr;
        QCheckBox* force = nullptr;

        RevisionChoice Choice() const;
        bool Check() const;
    };

    // These show what is wrong, and answer false then.
    static bool Refuse(const QString& message, QWidget* field);
    static bool CheckFolder(PathEdit& field);

private:
    QFormLayout* mainForm_;
    QFormLayout* form_;
};
