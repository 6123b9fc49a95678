#include "designer/frame/application/plain_style.h"

#include "designer/base/texts/icons.h"

#include <QApplication>
#include <QMenuBar>
#include <QPainter>
#include <QProxyStyle>
#include <QStyleOption>

namespace {

const QString fallback = "fusion";

class PlainStyle : public QProxyStyle {
public:
    PlainStyle() : QProxyStyle(fallback) {}

    using QProxyStyle::polish;
    void polish(QPalette& palette) override { // Qt leaves it black on a dark ground
        QColor grey = palette.color(QPalette::Text);
        grey.setAlphaF(0.5f);
        palette.setColor(QPalette::PlaceholderText, grey);
    }

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* answer) const override {
        // Or a lone Alt and a closed menu give it the keys, and what is typed next runs its commands.
        if (hint == SH_MenuBar_AltKeyNavigation && qobject_cast<const QMenuBar*>(widget)) return false;
        if (hint == SH_DialogButtonBox_ButtonsHaveIcons || hint == SH_EtchDisabledText) return false;
        return QProxyStyle::styleHint(hint, option, widget, answer);
    }

    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                           const QWidget* widget) const override {
        const QSize usual = QProxyStyle::sizeFromContents(type, option, size, widget);
        return type == CT_MenuItem       ? usual + QSize(8, 3)
               : type == CT_ItemViewItem ? usual + QSize(0, 2)
                                         : usual;
    }

    // Menus ask for the "active" form of an icon, as hovered buttons do, but paint it on the selection's
    // colour.
    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
        if (element != CE_MenuItem || !item || item->icon.isNull() || !(item->state & State_Selected) ||
            !(item->state & State_Enabled))
            return QProxyStyle::drawControl(element, option, painter, widget);
        const int side = pixelMetric(PM_SmallIconSize, option, widget);
        QStyleOptionMenuItem selected = *item;
        selected.icon =
            item->icon.pixmap({side, side}, painter->device()->devicePixelRatio(), QIcon::Selected);
        QProxyStyle::drawControl(element, &selected, painter, widget);
    }

    // Qt paints the handle of a slider that is off as if it could be moved.
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override {
        painter->save();
        if (control == CC_Slider && !(option->state & State_Enabled)) painter->setOpacity(0.35);
        QProxyStyle::drawComplexControl(control, option, painter, widget);
        painter->restore();
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        if (element == PE_IndicatorTabClose) return DrawTabClose(option, painter, widget);
        QProxyStyle::drawPrimitive(element, option, painter, widget);
        if (element == PE_IndicatorCheckBox && option->palette.window().color().lightness() < 128) {
            painter->save(); // Qt's own edge is darker than a dark ground
            painter->setPen(Qt::gray);
            painter->setBrush(Qt::NoBrush);
            painter->drawRect(option->rect.adjusted(0, 0, -1, -1));
            painter->restore();
        }
    }

private:
    void DrawTabClose(const QStyleOption* option, QPainter* painter, const QWidget* widget) const {
        if (option->state & State_MouseOver)
            QProxyStyle::drawPrimitive(PE_PanelButtonTool, option, painter, widget);
        Icon("close").paint(painter, alignedRect(option->direction, Qt::AlignCenter, {16, 16}, option->rect));
    }
};

} // namespace

void RefineFallbackStyle() {
    if (QApplication::style()->name() == fallback && !dynamic_cast<PlainStyle*>(QApplication::style()))
        QApplication::setStyle(new PlainStyle);
}
