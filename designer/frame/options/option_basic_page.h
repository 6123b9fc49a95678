#pragma once

#include "designer/frame/options/option_page.h"

struct DesignerSettings;
struct Services;

class COptionBasicPage : public OptionPage {
public:
    COptionBasicPage(const Services& services, bool isIdle, std::function<void()> resetLayout);

private:
    QWidget* MakeRunGroup(DesignerSettings& settings, bool isIdle);
    QWidget* MakeWorkGroup(const Services& services);
    QWidget* MakeWindowGroup(DesignerSettings& settings, std::function<void()> resetLayout);
};
