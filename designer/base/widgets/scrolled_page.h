// A page of a dialog that may be lower than what is on it, so that OK and Cancel below it stay on the screen.
#pragma once

#include <QScrollArea>

class ScrolledPage : public QScrollArea {
public:
    explicit ScrolledPage(QWidget* page);

    QSize sizeHint() const override; // all of the page
    QSize minimumSizeHint() const override;
};

// Gives the dialog the room that its content wants, as far as the screen has it.
void GrowToContent(QWidget& dialog);
