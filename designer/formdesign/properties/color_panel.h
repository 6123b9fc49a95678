// The colour pane: the swatches, and a tab for each colour that the selected objects have.
#pragma once

#include "designer/formdesign/properties/color_swatches.h"
#include "designer/formdesign/properties/ozr_prop_holder.h"

class EditedScript;
class QTabBar;

class CColorPanel : public QWidget {
public:
    CColorPanel();

    // The tab stays as long as the selection has its property.
    void Fill(EditedScript& script, const std::vector<OzrPropCount>& rows, const ColorList& colors);
    void Reset();

private:
    const OzrPropCount* Current() const;
    void MarkCurrent();
    void Assign(const QString& color);

    EditedScript* script_ = nullptr;
    std::vector<OzrPropCount> properties_; // one for each tab
    ColorSwatches* swatches_;
    QTabBar* tabs_;
    QWidget* hint_; // in their place, while there is no tab
};
