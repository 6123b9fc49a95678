#include "designer/base/widgets/digit_keys.h"

#include <QInputMethodQueryEvent>
#include <QWidget>

namespace {

// Fields with an editor inside let it answer, whatever their own attributes say.
class NoInputMethod : public QObject {
public:
    using QObject::QObject;

    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() != QEvent::InputMethodQuery) return false;
        static_cast<QInputMethodQueryEvent*>(event)->setValue(Qt::ImEnabled, false);
        return true;
    }
};

} // namespace

void TakeDigitsFromKeys(QWidget& field) {
    field.installEventFilter(new NoInputMethod(&field));
}
