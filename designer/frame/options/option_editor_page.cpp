#include "designer/frame/options/option_editor_page.h"

#include "designer/base/settings/designer_settings.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/color_btn.h"
#include "designer/base/widgets/dialog_parts.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QSpinBox>
#include <algorithm>
#include <string>

COptionEditorPage::COptionEditorPage(EditorSettings& editor) : showsWhiteSpace_(editor.visibleWS != 0) {
    auto* row = new QHBoxLayout(this);
    row->addWidget(MakeSwitches(editor));
    row->addWidget(MakeColors(editor), 1);
}

QWidget* COptionEditorPage::MakeSwitches(EditorSettings& editor) {
    auto* group = new QGroupBox(Tr("options.editGroup"));
    auto* form = new QFormLayout(group);
    AddField(*form, "options.tabSize", MakeNumber("options.tabSize", editor.tabSize, 1, 20));
    const std::pair<const char*, bool&> switches[] = {
        {"options.useTab", editor.useTab},           {"options.autoIndent", editor.autoIndent},
        {"options.indentGuide", editor.indentGuide}, {"options.lineNumbers", editor.showLineNo},
        {"options.caretLine", editor.showCaretLine}, {"options.whiteSpace", showsWhiteSpace_},
        {"options.lineEnds", editor.visibleEOL},     {"options.autoComplete", editor.autoComplete},
        {"options.callTips", editor.showCallTips},
    };
    for (const auto& [name, value] : switches) form->addRow(MakeCheck(name, value));
    OnStore([this, &editor] { editor.visibleWS = showsWhiteSpace_ ? std::max(editor.visibleWS, 1) : 0; });
    return group;
}

QWidget* COptionEditorPage::MakeColors(EditorSettings& editor) {
    using enum EditorColor;
    const std::vector<EditorColor> columns[] = {
        {Text, Background, SelectedText, SelectionBackground, Caret, CaretLine, Comment, Operator},
        {Statement, Object, Property, Constant, Number, String, Character},
    };
    auto* group = new QGroupBox(Tr("options.colorGroup"));
    auto* row = new QHBoxLayout(group);
    row->setSpacing(18);
    for (const auto& column : columns) {
        auto* form = new QFormLayout;
        form->setSpacing(6);
        row->addLayout(form);
        for (const EditorColor which : column) {
            const auto index = static_cast<size_t>(which);
            auto* button = new CColorBtn;
            button->SetColor(editor.Color(which));
            AddField(*form, "options.color" + std::to_string(index), button);
            OnStore([button, index, &editor] { editor.colors[index] = ReferenceFromColor(button->Color()); });
        }
    }
    return group;
}
