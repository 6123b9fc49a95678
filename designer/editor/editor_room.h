// The editors' part of the main window: their commands, and what all documents share.
#pragma once

#include "designer/editor/editor_context.h"

class EditorRoom {
public:
    explicit EditorRoom(const Services& services);
    EditorRoom(const EditorRoom&) = delete;
    EditorRoom& operator=(const EditorRoom&) = delete;

    EditorContext& Context() { return context_; } // documents are made with it

private:
    EditorContext context_;
};
