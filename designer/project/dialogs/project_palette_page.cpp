#include "designer/project/dialogs/project_palette_page.h"

#include "designer/base/texts/texts.h"
#include "designer/base/widgets/file_dialogs.h"
#include "designer/project/files/exchange_files.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/model/project.h"
#include "engine/display/drawing/palette_table.h"

#include <QBoxLayout>
#include <QFormLayout>
#include <QHeaderView>
#include <QPainter>
#include <QPushButton>
#include <QSlider>
#include <QStyledItemDelegate>
#include <QTableWidget>
#include <algorithm>

namespace {

// The named colours, their repeats, the shades of each hue, the greys.
constexpr int rowLengths[] = {16, 4, 15, 15, 15, 15, 15, 15, 6};
constexpr int indexRole = Qt::UserRole;

QString SymbolOf(int index) {
    if (index < PaletteTable::namedColors) return PaletteTable::standardNames[index];
    if (index < PaletteTable::firstShade) return QString::number(index + 1);
    return PaletteTable::hexNames[index - PaletteTable::firstShade].data();
}

QString TipOf(int index) {
    const QString symbol = SymbolOf(index);
    return symbol.startsWith('$') ? QString("%1(%2)").arg(symbol).arg(index + 1) : symbol;
}

class SwatchPainter : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& cell) const override {
        if (!cell.data(indexRole).isValid()) return;
        if (option.state & QStyle::State_Selected) painter->fillRect(option.rect, option.palette.highlight());
        const QRect swatch = option.rect.adjusted(3, 3, -3, -3);
        painter->fillRect(swatch, option.palette.mid());
        painter->fillRect(swatch.adjusted(1, 1, -1, -1), cell.data(Qt::BackgroundRole).value<QBrush>());
    }
};

} // namespace

CProjectPalettePage::CProjectPalettePage(CProject& project)
    : SettingsPage(project), palette_(project.Settings().palette) {
    auto* column = new QVBoxLayout(this);
    column->addWidget(NewSwatches(), 1);
    column->addLayout(NewMixer());
    const auto set = [this] {
        if (RefusesNumber(*this)) return;
        palette_[selected_] = MixedColor();
        ShowPalette();
    };
    column->addLayout(
        NewRow({NewButton("project.setColor", set),
                NewButton("project.defaultColor", [this] { ShowColor(DefaultPalette()[selected_]); }),
                nullptr, NewButton("project.importPalette", [this] { ImportPalette(); }),
                NewButton("project.exportPalette", [this] { ExportPalette(); })}));
    ShowPalette();
    swatches_->setCurrentCell(0, 0);
    setFocusProxy(swatches_);
}

void CProjectPalettePage::Store() {
    project_.Settings().palette = palette_;
}

QWidget* CProjectPalettePage::NewSwatches() {
    swatches_ = new QTableWidget(std::size(rowLengths), std::ranges::max(rowLengths));
    swatches_->setObjectName("Swatches");
    swatches_->setItemDelegate(new SwatchPainter(swatches_));
    swatches_->setShowGrid(false);
    swatches_->setTabKeyNavigation(false);
    swatches_->setSelectionMode(QAbstractItemView::SingleSelection);
    for (QHeaderView* header : {swatches_->horizontalHeader(), swatches_->verticalHeader()}) {
        header->hide();
        header->setMinimumSectionSize(12);
        header->setSectionResizeMode(QHeaderView::Stretch);
    }
    for (int row = 0, index = 0; row < swatches_->rowCount(); row++) {
        for (int column = 0; column < swatches_->columnCount(); column++) {
            auto* cell = new QTableWidgetItem;
            swatches_->setItem(row, column, cell);
            cell->setFlags(Qt::NoItemFlags);
            if (column >= rowLengths[row]) continue;
            cell->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
            cell->setToolTip(TipOf(index));
            cell->setData(indexRole, index++);
        }
    }
    connect(swatches_, &QTableWidget::currentItemChanged, this, [this](const QTableWidgetItem* cell) {
        if (cell && cell->data(indexRole).isValid()) Select(cell->data(indexRole).toInt());
    });
    return swatches_;
}

QLayout* CProjectPalettePage::NewMixer() {
    preview_ = new QLabel;
    preview_->setFrameShape(QFrame::StyledPanel);
    preview_->setAutoFillBackground(true);
    preview_->setMinimumWidth(fontMetrics().height() * 7);
    auto* form = new QFormLayout;
    AddField(*form, "project.colorSymbol", symbol_ = new QLabel);
    size_t index = 0;
    for (const char* text : {"project.redChannel", "project.greenChannel", "project.blueChannel"}) {
        NumberField* number = channels_[index++] = new NumberField(0, 0, 255);
        auto* slider = new QSlider(Qt::Horizontal);
        slider->setRange(0, 255);
        slider->setTickInterval(10);
        slider->setTickPosition(QSlider::TicksBelow);
        AddField(*form, text, number, slider);
        slider->setToolTip(number->toolTip());
        connect(slider, &QSlider::valueChanged, number, &NumberField::setValue);
        connect(number, &NumberField::valueChanged, this, [=, this] {
            const QSignalBlocker quiet(slider); // a wrong number stays as it was typed
            slider->setValue(number->Whole());
            preview_->setPalette(QColor(MixedColor()));
        });
    }
    auto* row = new QHBoxLayout;
    row->addLayout(form, 1);
    row->addWidget(preview_);
    return row;
}

void CProjectPalettePage::ShowPalette() {
    for (int row = 0, index = 0; row < swatches_->rowCount(); row++)
        for (int column = 0; column < rowLengths[row]; column++)
            swatches_->item(row, column)->setBackground(QColor(palette_[index++]));
}

void CProjectPalettePage::Select(int index) {
    selected_ = index;
    symbol_->setText(SymbolOf(index));
    ShowColor(palette_[index]);
}

void CProjectPalettePage::ShowColor(QRgb color) {
    channels_[0]->setValue(qRed(color));
    channels_[1]->setValue(qGreen(color));
    channels_[2]->setValue(qBlue(color));
    preview_->setPalette(QColor(color));
}

QRgb CProjectPalettePage::MixedColor() const {
    return qRgba(channels_[0]->Whole(), channels_[1]->Whole(), channels_[2]->Whole(), 0);
}

void CProjectPalettePage::ImportPalette() {
    const auto path = AskFileToOpen(
        RequestFor("project.importPalette",
                   {{"project.paletteFiles", "ypl"}, {"project.projectFiles", "ypm"}}, project_.Folder()));
    if (path && ::ImportPalette(*path, project_.Root().UserIdentity(), palette_)) ShowPalette();
}

void CProjectPalettePage::ExportPalette() {
    const QString name = ProposedFileName(project_.GetName(), "export", "ypl");
    if (const auto path = AskFileToSave(
            RequestFor("project.exportPalette", {{"project.paletteFiles", "ypl"}}, project_.Folder(), name)))
        (void)WriteOrReport(*path, PaletteText(palette_));
}
