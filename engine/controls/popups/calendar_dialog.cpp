// The calendar pop-up: one month. A click on a day, or Enter, takes it.
#include "engine/controls/popups/popup_dialog.h"
#include "engine/controls/popups/popups.h"
#include "engine/core/value/ozr_date.h"

#include <QBoxLayout>
#include <QCalendarWidget>
#include <QTextCharFormat>
#include <QToolButton>

namespace {

QDate DateOf(double serial) {
    const OzrDateParts parts = SplitDateSerial(serial);
    return {parts.year, parts.month, parts.day};
}

constexpr char titleLook[] =
    "#qt_calendar_navigationbar { background: rgb(0, 0, 64); }"
    "QToolButton { color: white; background: rgb(0, 0, 64); border: none; padding: 3px; }"
    "QToolButton:disabled { color: gray; }"
    "QToolButton::menu-indicator { image: none; }";

class CCalendarDialog : public PopupDialog {
public:
    CCalendarDialog(plat::HWND owner, double scale, std::string_view language,
                    const CalendarDateRecord& record)
        : PopupDialog(owner, scale), layout_(this) {
        setObjectName("calendar");
        calendar_.setLocale(QLocale(language == "ja" ? QLocale::Japanese : QLocale::English));
        calendar_.setDateRange(DateOf(record.minimum), DateOf(record.maximum));
        calendar_.setSelectedDate(DateOf(record.day));
        if (language == "ja") PutYearFirst();
        Dress();
        connect(&calendar_, &QCalendarWidget::clicked, this, &QDialog::accept);
        connect(&calendar_, &QCalendarWidget::activated, this, &QDialog::accept);
        layout_.setContentsMargins({});
        layout_.addWidget(&calendar_);
        setFixedSize(sizeHint());
        calendar_.setFocus();
    }

    // Below the field, their right edges in line.
    std::optional<double> Run() {
        if (!RunAt(OwnerArea().bottomRight() + QPoint(1 - OuterSize().width(), 1))) return {};
        const QDate chosen = calendar_.selectedDate();
        return MakeDateSerial(chosen.year(), chosen.month(), chosen.day());
    }

private:
    // Qt has the month first in every language, and the year as a bare number.
    void PutYearFirst() {
        auto* year = calendar_.findChild<QToolButton*>("qt_calendar_yearbutton");
        auto* month = calendar_.findChild<QToolButton*>("qt_calendar_monthbutton");
        auto* bar = year && month ? qobject_cast<QBoxLayout*>(year->parentWidget()->layout()) : nullptr;
        if (!bar) return;
        bar->removeWidget(year);
        bar->insertWidget(bar->indexOf(month), year);
        const auto name = [year](int number) { year->setText(QString("%1年").arg(number)); };
        connect(&calendar_, &QCalendarWidget::currentPageChanged, year, name);
        name(calendar_.yearShown());
    }

    void Dress() {
        constexpr int textHeight = 13, arrowSize = 14;
        calendar_.setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
        calendar_.setStyleSheet(titleLook +
                                QString("* { font-size: %1px; } QToolButton { qproperty-iconSize: %2px; }")
                                    .arg(qRound(textHeight * Scale()))
                                    .arg(qRound(arrowSize * Scale())));
        QTextCharFormat day;
        day.setBackground(Qt::white);
        calendar_.setHeaderTextFormat(day);
        for (const Qt::DayOfWeek weekend : {Qt::Saturday, Qt::Sunday})
            calendar_.setWeekdayTextFormat(weekend, {});
        calendar_.ensurePolished();
    }

    QVBoxLayout layout_;
    QCalendarWidget calendar_{this};
};

} // namespace

std::optional<double> RunCalendar(plat::HWND owner, double scale, std::string_view language,
                                  const CalendarDateRecord& record) {
    return CCalendarDialog(owner, scale, language, record).Run();
}
