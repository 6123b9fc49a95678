// What the two panes of one text have in common.
#pragma once

#include "designer/editor/editor.h"
#include "designer/editor/editor_context.h"
#include "designer/editor/styles/language.h"
#include "designer/editor/styles/script_lexer.h"

#include <memory>

class OzrClassManagerP;

struct SharedText {
    EditorContext& context;
    IEditorHost& host;
    Language language;

    ScriptLexer lexer{};
    std::shared_ptr<const OzrClassManagerP> colouredBy{}; // the lexer has this model's names
    IScriptFile* sourceFile = nullptr;
    IBreakpoint* breakpointHost = nullptr;
    bool isStyling = false;
    bool isComposing = false; // in either pane

    const EditorSettings& Settings() const { return context.services.settings.editor; }
};
