#pragma once

#include "designer/base/widgets/early_keys.h"
#include "platform/ui/window/rhythm.h"

#include <QKeyEvent>
#include <QObject>
#include <QPointer>
#include <memory>
#include <vector>

// Stands around a question that comes up while somebody types. What goes on being typed was meant for the
// text: it presses no button, and is kept.
class TypedAhead : public QObject {
public:
    // A box that only tells something goes when Space comes alone.
    explicit TypedAhead(bool onlyTells = false);

    void HandOn(); // to the widget that had the focus before, behind what it is handling

private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool IsForText(const QKeyEvent& key) const;

    bool onlyTells_;
    QPointer<QWidget> reader_;
    EarlyKeys early_;
    std::vector<std::unique_ptr<QKeyEvent>> keys_;
    plat::InputTime last_ = plat::InputTime::Now(); // of what was typed
};
