// The text of a script in its open editor, which is the truth about it.
#pragma once

#include "designer/script/text/text_edit.h"

class IScriptText {
public:
    virtual ~IScriptText() = default;

    virtual std::string GetScriptText() const = 0;
    // As one step of undo. False, with nothing changed: the text may not be changed.
    virtual bool ApplyEdits(const TextEdits& edits) = 0;
    // Marks that line in place of the one marked before, moves there and shows the script's tab.
    virtual void MarkPlace(size_t offset) = 0;
    virtual void JumpTo(size_t offset) = 0; // that, for somebody who wants to type there
};
