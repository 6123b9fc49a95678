#pragma once

#include "designer/base/help.h"

#include <memory>

struct Places;

// A window of its own with the guide, the language and the classes. It is made when it is first asked for.
class HelpWindow final : public IHelp {
public:
    explicit HelpWindow(const Places& places);
    ~HelpWindow();

    void ShowHelp(const QString& keyword) override;
    void Close();

private:
    class Browser;

    const Places& places_;
    std::unique_ptr<Browser> browser_;
};
