#pragma once

#include "designer/project/dialogs/settings_page.h"
#include "designer/project/model/project_settings.h"

class QLabel;
class QTableWidget;

class CProjectPalettePage : public SettingsPage {
public:
    explicit CProjectPalettePage(CProject& project);

    void Store() override;

private:
    QWidget* NewSwatches();
    QLayout* NewMixer();
    void ShowPalette();
    void Select(int index);
    void ShowColor(QRgb color);
    QRgb MixedColor() const;
    void ImportPalette();
    void ExportPalette();

    PaletteColors palette_;
    int selected_ = 0;
    QTableWidget* swatches_;
    QLabel *symbol_, *preview_;
    std::array<NumberField*, 3> channels_;
};
