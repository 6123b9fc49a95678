#pragma once

#include "designer/frame/options/option_page.h"

struct EditorSettings;

class COptionEditorPage : public OptionPage {
public:
    explicit COptionEditorPage(EditorSettings& editor);

private:
    QWidget* MakeSwitches(EditorSettings& editor);
    QWidget* MakeColors(EditorSettings& editor);

    bool showsWhiteSpace_;
};
