#include "designer/project/view/preview_wnd.h"

#include "designer/base/files/paths.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "platform/ui/drawing/pictures.h"

#include <QPainter>
#include <QStyle>

CPreviewWnd::CPreviewWnd() {
    setObjectName("project.preview");
    setBackgroundRole(QPalette::Base);
    setAutoFillBackground(true);
}

void CPreviewWnd::SetFile(const QString& path) {
    const std::optional<std::string> bytes = path.isEmpty() ? std::nullopt : ReadFileToString(path, true);
    picture_ = bytes ? plat::LoadPicture(std::as_bytes(std::span(*bytes))) : QImage();
    update();
}

void CPreviewWnd::paintEvent(QPaintEvent*) {
    if (picture_.isNull()) return PaintHint(*this, Tr("project.noPreview"));
    const QSize fitted = picture_.size().scaled(size(), Qt::KeepAspectRatio);
    QPainter painter(this);
    // The painter's own smoothing loses thin lines when it shrinks that much.
    const QImage shown =
        picture_.scaled(fitted * devicePixelRatioF(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    painter.drawImage(QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, fitted, rect()), shown);
}
