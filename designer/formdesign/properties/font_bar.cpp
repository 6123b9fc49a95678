#include "designer/formdesign/properties/font_bar.h"

#include "designer/base/commands/commands.h"
#include "designer/base/files/encodings.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/digit_keys.h"
#include "designer/formdesign/design_objects.h"
#include "designer/formdesign/properties/ozr_prop_holder.h"
#include "designer/script/run/design_context.h"
#include "engine/display/object/display_members.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QTimer>
#include <QToolBar>

namespace {

using namespace DisplayId;

constexpr int fixedPitchBit = 8;
constexpr int shownProperties[] = {FontFace, FontKind, FontSize, HorizontalAlign, VerticalAlign};

constexpr struct {
    CommandRow row;
    int property, value; // of FontFace, a bit
} buttons[] = {
    {{"font.bold", "font-bold", "", "", "font:110", CommandRow::Check}, FontFace, 1},
    {{"font.italic", "font-italic", "", "", "font:120", CommandRow::Check}, FontFace, 2},
    {{"font.underline", "font-underline", "", "", "font:130", CommandRow::Check}, FontFace, 4},
    {{"font.left", "text-left", "", "", "font:210", CommandRow::Check}, HorizontalAlign, Align::Near},
    {{"font.center", "text-center", "", "", "font:220", CommandRow::Check}, HorizontalAlign, Align::Center},
    {{"font.right", "text-right", "", "", "font:230", CommandRow::Check}, HorizontalAlign, Align::Far},
    {{"font.top", "text-top", "", "", "font:310", CommandRow::Check}, VerticalAlign, Align::Near},
    {{"font.middle", "text-middle", "", "", "font:320", CommandRow::Check}, VerticalAlign, Align::Center},
    {{"font.bottom", "text-bottom", "", "", "font:330", CommandRow::Check}, VerticalAlign, Align::Far},
};

QComboBox* AddCombo(QToolBar& bar, std::string_view name, int letters) {
    auto* combo = new QComboBox;
    combo->setObjectName(FromUtf8(name));
    combo->setToolTip(Tr(name));
    combo->setAccessibleName(Tr(name));
    combo->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    combo->setMinimumContentsLength(letters);
    bar.addWidget(combo);
    bar.addSeparator();
    return combo;
}

} // namespace

std::string CFontBar::Common::NameOf(int wanted) const {
    const auto found = std::ranges::find(choices, wanted, &std::pair<std::string, int>::second);
    return found == choices.end() ? "" : found->first;
}

std::string CFontBar::Common::NamesOfBits(int bits) const {
    std::string names;
    for (const auto& [choice, bit] : choices)
        if (bit & bits) names += (names.empty() ? "" : " + ") + choice;
    return bits == 0 ? NameOf(0) : names;
}

CFontBar::CFontBar(QToolBar& bar, Commands& commands, std::function<void()> returnToDesign)
    : fonts_(AddCombo(bar, "font.name", 11)),
      sizes_(AddCombo(bar, "font.size", 2)),
      returnToDesign_(std::move(returnToDesign)) {
    sizes_->setEditable(true);
    sizes_->setCompleter(nullptr);
    sizes_->setInsertPolicy(QComboBox::NoInsert);
    sizes_->lineEdit()->setMaxLength(3);
    TakeDigitsFromKeys(*sizes_);
    for (QObject* each : std::initializer_list<QObject*>{sizes_, sizes_->view(), fonts_->view()})
        each->installEventFilter(this);
    connect(fonts_, &QComboBox::activated, this, &CFontBar::ApplyFont);
    connect(sizes_, &QComboBox::activated, this, &CFontBar::ApplySize);
    BindCommands(commands);
    ClearSelection();
}

void CFontBar::BindCommands(Commands& commands) {
    for (const auto& button : buttons) {
        const bool isBit = button.property == FontFace;
        const auto isEnabled = [this, &button, isBit] { return isBit ? HasFont() : Has(button.property); };
        const auto isChecked = [=, this, &button] {
            const int now = isEnabled() ? common_.at(button.property).value : 0;
            return isBit ? (now & button.value) != 0 : now == button.value;
        };
        const auto toggle = [=, this, &button] {
            const Common& common = common_.at(button.property);
            Apply({{button.property, isBit ? common.NamesOfBits(common.value ^ button.value)
                                           : common.NameOf(isChecked() ? 0 : button.value)}});
        };
        commands.Add({&button.row, 1});
        commands.Bind(button.row.name, toggle, isEnabled, isChecked);
    }
}

bool CFontBar::HasFont() const {
    return Has(FontFace) && Has(FontKind);
}

void CFontBar::ClearSelection() {
    script_ = nullptr;
    common_.clear();
    ShowValues();
}

void CFontBar::AttachDesign(EditedScript& script) {
    script_ = &script;
    common_.clear();
    const std::vector<OzrObject*> objects = script.Selection().Objects();
    for (const int id : shownProperties) {
        const auto has = [id](const OzrObject* each) {
            return each->Class().FindPropertyByIndex(id) != nullptr;
        };
        if (objects.empty() || !std::ranges::all_of(objects, has)) continue;
        const OzrPropertyEntry& entry = *objects[0]->Class().FindPropertyByIndex(id);
        Common& common = common_[id];
        common.name = entry.name;
        for (const OzrConstantEntry* choice : ChoicesOf(objects[0]->Class(), entry, *script.Classes()))
            common.choices.emplace_back(choice->name, choice->integer);
        const int first = IntegerOf(*objects[0], id);
        common.differs =
            std::ranges::any_of(objects, [&](OzrObject* each) { return IntegerOf(*each, id) != first; });
        common.value = common.differs ? 0 : first;
    }
    ShowValues();
}

void CFontBar::ShowValues() {
    fonts_->clear();
    sizes_->clear();
    fonts_->setEnabled(HasFont());
    sizes_->setEnabled(Has(FontSize));
    if (HasFont()) {
        const Common &kind = common_[FontKind], &face = common_[FontFace];
        for (const int pitch : {0, fixedPitchBit}) {
            const std::string name = script_->Context()->GetFontFace(0, pitch ? OzrFontTable::fixedPitch : 0);
            if (!name.empty()) fonts_->addItem(FromNarrow(name), pitch);
        }
        const bool isListed = !kind.differs && !face.differs && kind.value == 0;
        fonts_->setCurrentIndex(isListed ? fonts_->findData(face.value & fixedPitchBit) : -1);
    }
    if (Has(FontSize)) {
        const Common& size = common_[FontSize];
        for (const auto& [name, value] : size.choices) sizes_->addItem(FromNarrow(name));
        const QString text = size.differs ? QString() : QString::number(size.value);
        sizes_->setCurrentIndex(sizes_->findText(text)); // where the list opens
        sizes_->setEditText(text);
    }
}

// The whole text runs, since many controls take their font only when they are made.
void CFontBar::Apply(const Texts& texts) {
    std::vector<PropertyChange> changes;
    for (const NamePath& object : SelectedPaths(*script_))
        for (const auto& [property, text] : texts)
            changes.push_back({object, common_.at(property).name, {text}});
    if (!script_->SetProperties(changes)) ShowValues();
}

void CFontBar::ApplyFont(int entry) {
    const Common& face = common_.at(FontFace);
    Apply({{FontKind, common_.at(FontKind).NameOf(0)},
           {FontFace, face.NamesOfBits((face.value & ~fixedPitchBit) | fonts_->itemData(entry).toInt())}});
}

void CFontBar::ApplySize() {
    const QString size = sizes_->currentText().trimmed();
    if (Has(FontSize) && !size.isEmpty()) Apply({{FontSize, size.toStdString()}});
}

bool CFontBar::eventFilter(QObject* source, QEvent* event) {
    if (source != sizes_) { // a list, which tells its choice after it has closed
        if (event->type() == QEvent::Hide) QTimer::singleShot(0, this, returnToDesign_);
        return false;
    }
    if (event->type() != QEvent::KeyPress || !IsEnterKey(static_cast<QKeyEvent&>(*event))) return false;
    ApplySize();
    returnToDesign_();
    return true;
}
