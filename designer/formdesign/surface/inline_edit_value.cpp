#include "designer/formdesign/surface/inline_edit_value.h"

#include "designer/base/files/encodings.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/formdesign/design_objects.h"
#include "designer/formdesign/surface/surface_map.h"
#include "designer/script/text/script_scanner.h"
#include "designer/script/text/script_source.h"
#include "engine/display/object/ozr_root_base.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/drawing/fonts.h"
#include "platform/ui/services/system.h"

#include <QKeyEvent>

namespace {

constexpr std::string_view editedClasses[] = {"Button",     "EditBox", "GroupBox", "ImageButton",
                                              "ImageLabel", "Label",   "TabForm",  "TextBox"};

const OzrPropertyEntry& EditedProperty(const OzrObject& object) {
    const OzrPropertyEntry* title = object.Class().FindPropertyByIndex(DisplayId::Title);
    return title && !object.IsKindOfClassName("EditObject")
               ? *title
               : *object.Class().FindPropertyByIndex(PropertyId::Value);
}

// The script's literal has the letters that the engine's code page lacks.
QString TextOf(const OzrDocManager& definitions, OzrDisplayObjectBase& object,
               const OzrPropertyEntry& property) {
    const auto written = definitions.GetPropertyValue(GetNamePath(object), property.name);
    if (written && definitions.IsPlainLiteral(written->text)) {
        const ScriptScanner literal(written->text, definitions.Classes());
        if (literal.Code() == Tok::String && plat::IsValidUtf8(literal.Text()))
            return FromUtf8(literal.Text());
    }
    const OzrData value = object.ValueOf(property.id);
    return value.IsUndefined() || value.IsNull() ? QString() : FromNarrow(value.GetText());
}

} // namespace

bool HasInlineEditor(OzrObject& object) {
    return AsDisplay(&object) && object.IsCreated() && !object.IsArray() &&
           std::ranges::count(editedClasses, object.Class().NativeClass().Name());
}

CInlineEditValue::CInlineEditValue(EditedScript& script, OzrDisplayObjectBase& object, QWidget& parent,
                                   QWidget& heir)
    : PlainTextField(&parent),
      script_(script),
      heir_(heir),
      object_(GetNamePath(object)),
      propertyName_(EditedProperty(object).name) {
    constexpr int narrowest = 48, padding = 6;
    setObjectName("design.inPlace");
    setLineWrapMode(NoWrap);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    document()->setDocumentMargin(1);

    const bool isPage = object.IsKindOfClassName("TabForm");
    OzrDisplayObjectBase& looks = isPage ? *object.ParentDisplay() : object;
    Dress(object, looks);
    const QRect place = isPage ? TabRectOf(looks, plat::TabCtrl_GetCurSel(looks.GetWindowHandle()))
                               : AsQRect(object.RectInRoot());
    setGeometry({place.topLeft(), place.size().expandedTo({narrowest, fontMetrics().height() + padding})});

    setPlainText(TextOf(*script.Definitions(), object, EditedProperty(object)));
    firstText_ = TypedText();
    selectAll();
    if (const int length = IntegerOf(looks, DisplayId::MaxLength); length > 0)
        connect(this, &QPlainTextEdit::textChanged, this, [this, length] { Limit(length); });
}

void CInlineEditValue::Dress(OzrDisplayObjectBase& object, OzrDisplayObjectBase& looks) {
    const bool isField = looks.IsKindOfClassName("EditBox") || looks.IsKindOfClassName("TextBox");
    OzrDisplayObjectBase& ground = IntegerOf(looks, DisplayId::Transparent) ? *object.ParentDisplay() : looks;
    const plat::COLORREF text = looks.GetPaletteColor(std::max(IntegerOf(looks, DisplayId::FgColor), 1));
    const plat::COLORREF base = looks.ColorOr(IntegerOf(ground, DisplayId::BgColor),
                                              isField ? plat::COLOR_WINDOW : plat::COLOR_BTNFACE);
    QPalette colors = palette();
    colors.setColor(QPalette::Text, ColorFromReference(int(text)));
    colors.setColor(QPalette::Base, ColorFromReference(int(base)));
    setPalette(colors);
    setFont(plat::FontFace::For(plat::GetLogFont(looks.GetOwnFont()))->QtFont());
}

// What was typed last gives way.
void CInlineEditValue::Limit(int length) {
    QTextCursor cursor = textCursor();
    while (document()->characterCount() - 1 > length && !cursor.atStart()) cursor.deletePreviousChar();
}

// The raw text keeps blanks that do not break.
QString CInlineEditValue::TypedText() const {
    return document()->toRawText().replace(QChar::ParagraphSeparator, "\r\n");
}

void CInlineEditValue::Commit() {
    if (hasEnded_) return;
    FinishComposing(*this);
    const QString text = TypedText();
    Cancel();
    if (text == firstText_) return;
    const PropertyChange change{object_, propertyName_, {ScriptString(text.toStdString())}};
    EditedScript& script = script_; // this may be gone before the edit is over
    script.SetProperties({&change, 1});
}

void CInlineEditValue::Cancel() {
    if (std::exchange(hasEnded_, true)) return;
    if (hasFocus()) heir_.setFocus();
    hide();
    parentWidget()->update();
    deleteLater();
}

bool CInlineEditValue::event(QEvent* event) {
    if (event->type() == QEvent::MouseButtonPress)
        return true; // the text leaves the right button to its parents
    if (event->type() != QEvent::KeyPress) return QPlainTextEdit::event(event);
    const auto& key = static_cast<QKeyEvent&>(*event);
    if (IsEnterKey(key) && key.modifiers() & Qt::ControlModifier)
        textCursor().insertBlock();
    else if (IsEnterKey(key) || key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab)
        Commit();
    else if (key.key() == Qt::Key_Escape)
        Cancel();
    else
        QPlainTextEdit::event(event);
    event->accept(); // no key goes on to the surface
    return true;
}

void CInlineEditValue::focusOutEvent(QFocusEvent* event) {
    QPlainTextEdit::focusOutEvent(event);
    if (event->reason() != Qt::PopupFocusReason) Commit();
}
