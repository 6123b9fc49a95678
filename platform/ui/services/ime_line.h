// The line around the caret, which an input method may read, and from which it takes words back.
#pragma once

#include "platform/base/types.h"

#include <QString>
#include <algorithm>
#include <qnamespace.h>

class QVariant;

namespace plat {

struct CaretLine {
    QString text; // without what is being composed
    int anchor = 0, caret = 0;

    int Start() const { return std::min(anchor, caret); }
    bool operator==(const CaretLine&) const = default;
    QVariant Answer(Qt::InputMethodQuery query) const; // invalid: the query is about something else
};

// The input method counts the characters that it has sent, but a word may stand in its field in another form,
// or cut short. Until something else happens there, it finds the word as it has sent it.
QVariant AnswerAboutLine(HWND window, Qt::InputMethodQuery query);
void DeleteForInputMethod(HWND window, int place, int length); // the place counts from the caret

// Make one before a word arrives.
class WordArrival {
public:
    WordArrival(HWND window, TextView word);
    void Finish() const; // the word stands in its field now

private:
    HWND window_;
    QString word_;
    int place_ = 0; // in the field's whole text
};

} // namespace plat
