// A field for text of several lines.
#pragma once

#include <QMimeData>
#include <QPlainTextEdit>

class PlainTextField : public QPlainTextEdit {
public:
    using QPlainTextEdit::QPlainTextEdit;

protected:
    // Qt 6.4 asks an empty clipboard for its first format, and crashes.
    void insertFromMimeData(const QMimeData* source) override {
        if (!source->formats().isEmpty()) QPlainTextEdit::insertFromMimeData(source);
    }
};
