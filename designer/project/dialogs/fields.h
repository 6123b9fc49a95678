// The makers of this room's dialogs. A field is named after its text, and has the text "NAME.tip" as its tool
// tip.
#pragma once

#include "designer/base/widgets/dialog_parts.h"
#include "designer/base/widgets/file_dialogs.h"
#include "designer/base/widgets/number_field.h"

#include <functional>

class QBoxLayout;
class QCheckBox;
class QLineEdit;
class QPushButton;

void AddField(QFormLayout& form, const char* text, QWidget* field, QWidget* beside);
QLineEdit* NewLine(const QString& value, int limit);
QCheckBox* NewCheck(const char* text, bool isChecked);
QPushButton* NewButton(const char* text, std::function<void()> action);
QWidget* NewIconButton(const char* icon, const char* text, std::function<void()> action);
QBoxLayout* NewRow(std::initializer_list<QWidget*> widgets); // null: room that stretches
QBoxLayout* NewColumn(std::initializer_list<QWidget*> widgets);
QWidget* NewGroup(const char* text, QLayout* content);

// Says what is wrong, and puts the focus there.
void Refuse(QWidget& field, const char* text, const QString& insert = {});

// OK and Cancel below the content.
void LayOutDialog(QDialog& dialog, const char* title, QLayout* content);

// Offers these kinds of file, then all files. The first one's extension is the default.
struct FileFilter {
    const char* text;
    const char* extension;
};
FileRequest RequestFor(const char* title, std::initializer_list<FileFilter> kinds, const QString& folder,
                       const QString& name = {});

// The name with the extension, or the other one when it would be no good as a file's.
QString ProposedFileName(const QString& name, const QString& otherName, const QString& extension);
