// The tool bar with the font and the alignment of the selected objects' texts.
#pragma once

#include "designer/script/text/ozr_doc_manager.h"

#include <QObject>
#include <functional>
#include <map>

class Commands;
class EditedScript;
class QComboBox;
class QToolBar;

class CFontBar : public QObject {
public:
    // The keys go back to the design once a size is entered or a choice made.
    CFontBar(QToolBar& bar, Commands& commands, std::function<void()> returnToDesign);

    void AttachDesign(EditedScript& script);
    void ClearSelection();

protected:
    bool eventFilter(QObject* source, QEvent* event) override;

private:
    // A property that all selected objects have.
    struct Common {
        std::string name;
        std::vector<std::pair<std::string, int>> choices;
        int value = 0; // 0 too when they differ
        bool differs = false;

        std::string NameOf(int wanted) const;
        std::string NamesOfBits(int bits) const;
    };
    using Texts = std::vector<std::pair<int, std::string>>; // by the numbers of their properties

    void BindCommands(Commands& commands);
    bool Has(int property) const { return common_.contains(property); }
    bool HasFont() const;
    void ShowValues();
    void Apply(const Texts& texts);
    void ApplyFont(int entry);
    void ApplySize();

    EditedScript* script_ = nullptr;
    std::map<int, Common> common_;
    QComboBox *fonts_, *sizes_;
    std::function<void()> returnToDesign_;
};
