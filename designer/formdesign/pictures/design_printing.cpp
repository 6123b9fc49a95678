#include "designer/formdesign/pictures/design_printing.h"

#include "designer/editor/documents/printing.h"

#include <QPainter>
#include <QWidget>

namespace {

// Head and foot are those of all printed files.
class DesignSheet : public IEditor {
public:
    explicit DesignSheet(const PrintedDesign& design) : design_(design) {}

    QWidget& Widget() override { return unseen_; }

    int64_t PrintPage(const PrintedPage& page) override {
        QPainter& painter = page.painter;
        const int line = painter.fontMetrics().lineSpacing();
        QFont title = painter.font();
        title.setPointSizeF(2 * title.pointSizeF());
        title.setBold(true);
        title.setUnderline(true);
        painter.setFont(title);
        painter.drawText(page.area, Qt::AlignLeft | Qt::AlignTop, design_.name);
        const QRect room = page.area.adjusted(0, 3 * line, 0, 0);
        const QRect place(room.topLeft(), design_.picture.size().scaled(room.size(), Qt::KeepAspectRatio));
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawImage(place, design_.picture);
        painter.setPen(QPen(Qt::gray, 0));
        painter.drawRect(place); // a white form would have no edge
        return 0;
    }

private:
    const PrintedDesign& design_;
    QWidget unseen_;
};

} // namespace

void PrintDesign(const PrintedDesign& design, bool asPreview, QWidget& window) {
    DesignSheet sheet(design);
    (asPreview ? ShowPrintPreview : PrintWithDialog)(sheet, design.path, window);
}
