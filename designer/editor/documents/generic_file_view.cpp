#include "designer/editor/documents/generic_file_view.h"

#include <QVBoxLayout>

CGenericFileView::CGenericFileView() {
    (new QVBoxLayout(this))->setContentsMargins({});
}

CGenericFileView::~CGenericFileView() = default;

void CGenericFileView::SetEditor(std::unique_ptr<IEditor> editor) {
    editor_ = std::move(editor);
    QWidget& widget = editor_->Widget();
    const bool hadFocus = hasFocus();
    layout()->addWidget(&widget);
    setFocusProxy(&widget);
    if (hadFocus) widget.setFocus();
}
