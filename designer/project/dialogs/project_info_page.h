#pragma once

#include "designer/project/dialogs/settings_page.h"

#include <vector>

// The texts that go into the manifest of the project's archive.
class CProjectInfoPage : public SettingsPage {
public:
    explicit CProjectInfoPage(CProject& project);

    void Store() override;

private:
    std::vector<std::pair<QLineEdit*, QString*>> fields_;
};
