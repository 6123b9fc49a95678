#pragma once

#include "designer/base/extensions/extensions.h"

#include <QDialog>

class PathEdit;
class QCheckBox;
class QComboBox;

// Asks where and in which format a generator shall write.
class CGenDocDlg : public QDialog {
public:
    CGenDocDlg(const DocumentGenerator& generator, QWidget* parent);

    DocumentRequest Request() const; // without project and generator
    void accept() override;

private:
    QComboBox* format_;
    PathEdit* folder_;
    QCheckBox* regenerates_;
};
