#include "designer/editor/pane/dark_ground.h"

#include "designer/base/settings/designer_settings.h"

#include <algorithm>

bool IsDark(const QPalette& palette) {
    return palette.base().color().lightness() < palette.text().color().lightness();
}

QColor ForDarkGround(const QColor& color) {
    return QColor::fromHslF(color.hslHueF(), color.hslSaturationF() * 0.8f,
                            std::max(color.lightnessF(), 0.7f));
}

QColor AsDarkGround(const QColor& color) {
    return QColor::fromHslF(color.hslHueF(), color.hslSaturationF(), std::min(color.lightnessF(), 0.3f));
}

void LiftStyles(SciView& pane) {
    const QColor text = pane.palette().text().color(), ground = pane.palette().base().color();
    for (int style = 0; style <= Sci::STYLE_MAX; ++style) {
        const QColor color = ColorFromReference(pane.Send(Sci::SCI_STYLEGETFORE, style));
        pane.SetColor(Sci::SCI_STYLESETFORE, style, color == Qt::black ? text : ForDarkGround(color));
        pane.SetColor(Sci::SCI_STYLESETBACK, style, ground);
    }
}

void ColorSelectionAndCaret(SciView& pane) {
    const QPalette& colors = pane.palette();
    pane.SetColor(Sci::SCI_SETSELFORE, true, colors.highlightedText().color());
    pane.SetColor(Sci::SCI_SETSELBACK, true, colors.highlight().color());
    pane.SendScintilla(Sci::SCI_SETCARETFORE, colors.text().color());
    pane.SendScintilla(Sci::SCI_SETCARETLINEBACK, colors.alternateBase().color());
}
