#pragma once

#include "designer/base/widgets/number_field.h"

#include <functional>
#include <string_view>
#include <vector>

class QCheckBox;

// A page of the options. Its fields hold copies until OK.
class OptionPage : public QWidget {
public:
    // False after a message about what is wrong.
    virtual bool CanLeave();
    void Store() const;

protected:
    QCheckBox* MakeCheck(std::string_view name, bool& value);
    NumberField* MakeNumber(std::string_view name, int& value, int least, int most);
    void OnStore(std::function<void()> store) { stores_.push_back(std::move(store)); }

private:
    std::vector<std::function<void()>> stores_;
};
