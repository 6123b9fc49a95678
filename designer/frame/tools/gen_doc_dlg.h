#pragma once

#include "designer/base/extensions/extensions.h"

#include <QDialog>

class PathEdit;
class QCheckBox;
class QComboBox;

// Tells what a generator will document, and asks where and in which format.
class CGenDocDlg : public QDialog {
public:
    CGenDocDlg(const DocumentGenerator& generator, const QString& subject, QWidget* parent);

    DocumentRequest Request() const; // without project and generator
    void accept() override;

private:
    QComboBox* format_;
    PathEdit* folder_;
    QCheckBox* regenerates_;
};
