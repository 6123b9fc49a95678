#pragma once

#include "designer/base/settings/designer_settings.h"
#include "designer/frame/options/option_page.h"

class QComboBox;
class QLabel;
class QListWidget;

class COptionFontPage : public OptionPage {
public:
    explicit COptionFontPage(DesignerSettings& settings);

    bool CanLeave() override;

private:
    FONTSETTING& Current();
    void FillChoices();
    void ShowCategory();
    void TakeFields();

    std::array<FONTSETTING, paneFontCount> fonts_;
    QListWidget* categories_;
    QComboBox *face_, *style_, *size_;
    QLabel* preview_;
    bool isShowing_ = false;
};
