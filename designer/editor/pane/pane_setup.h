// Sets a pane of the editor up: margins, lexer, and the looks that the user has chosen.
#pragma once

#include "designer/editor/pane/sci_view.h"
#include "designer/editor/styles/language.h"

struct DesignerSettings;

void InitializePane(SciView& pane, const Language& language); // once
void ApplyPaneSettings(SciView& pane, const Language& language, const DesignerSettings& settings,
                       bool onPaper);
void FitLineNumbers(SciView& pane, bool areShown);
