// The page of a document: it holds one editor, which fills it.
#pragma once

#include "designer/editor/editor.h"

#include <QWidget>
#include <memory>

class CGenericFileView : public QWidget {
    Q_OBJECT

public:
    CGenericFileView();
    ~CGenericFileView() override;

    IEditor* Editor() const { return editor_.get(); } // null at first
    void SetEditor(std::unique_ptr<IEditor> editor);

private:
    std::unique_ptr<IEditor> editor_;
};
