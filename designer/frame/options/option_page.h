#pragma once

#include <QWidget>
#include <functional>
#include <string_view>
#include <vector>

class QCheckBox;
class QSpinBox;

// A page of the options. Its fields hold copies until OK.
class OptionPage : public QWidget {
public:
    // The first field whose value is outside its limits, which its property "limits" tells; null for none.
    QWidget* FindWrongField() const;
    void Store() const;

protected:
    QCheckBox* MakeCheck(std::string_view name, bool& value);
    QSpinBox* MakeNumber(std::string_view name, int& value, int least, int most);
    void OnStore(std::function<void()> store) { stores_.push_back(std::move(store)); }

private:
    struct Number {
        QSpinBox* field;
        int least, most;
    };

    std::vector<Number> numbers_;
    std::vector<std::function<void()>> stores_;
};
