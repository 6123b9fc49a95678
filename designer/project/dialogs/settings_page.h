#pragma once

#include "designer/project/dialogs/fields.h"

#include <QWidget>

class CProject;

// A page of the project's settings. It is made when it is first shown, so the others change nothing.
class SettingsPage : public QWidget {
public:
    explicit SettingsPage(CProject& project) : project_(project) {}

    virtual bool CanLeave() { return true; }
    virtual void Store() = 0;
    virtual void Cancel() {}

protected:
    CProject& project_;
};
