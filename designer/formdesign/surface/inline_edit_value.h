// A field over a control, in its colours and its font, in which its Title or Value is typed.
#pragma once

#include "designer/base/widgets/plain_text_field.h"
#include "designer/script/text/definition.h"

class EditedScript;
class OzrDisplayObjectBase;
class OzrObject;

bool HasInlineEditor(OzrObject& object);

// It goes by itself when it ends.
class CInlineEditValue : public PlainTextField {
public:
    // It lies where the object does in the root window. The heir gets the focus afterwards.
    CInlineEditValue(EditedScript& script, OzrDisplayObjectBase& object, QWidget& parent, QWidget& heir);

    void Commit(); // an unchanged text writes nothing
    void Cancel();

protected:
    bool event(QEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    QString TypedText() const;
    void Dress(OzrDisplayObjectBase& object, OzrDisplayObjectBase& looks);
    void Limit(int length);

    EditedScript& script_;
    QWidget& heir_;
    const NamePath object_;
    std::string propertyName_;
    QString firstText_;
    bool hasEnded_ = false;
};
