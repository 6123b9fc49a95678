// The calendar pop-up: one month. A click on a day, or Enter, takes it.
#include "engine/controls/popups/popup_dialog.h"
#include "engine/controls/popups/popups.h"
#include "engine/core/value/ozr_date.h"

#include <QBoxLayout>
#include <QCalendarWidget>
#include <QEvent>
#include <QPainter>
#include <QPushButton>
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
    // Between light and dark: some styles have black arrows, others white ones.
    "#qt_calendar_prevmonth, #qt_calendar_nextmonth { background: rgb(128, 136, 176); }"
    "QToolButton:disabled { color: gray; }"
    "QToolButton::menu-indicator { image: none; }";

// Today's number has a frame.
class Month : public QCalendarWidget {
public:
    using QCalendarWidget::QCalendarWidget;

protected:
    void paintCell(QPainter* painter, const QRect& cell, QDate date) const override {
        QCalendarWidget::paintCell(painter, cell, date);
        if (date != QDate::currentDate()) return;
        painter->save();
        painter->setPen(Qt::red);
        painter->drawRect(cell.adjusted(0, 0, -1, -1));
        painter->restore();
    }
};

class CCalendarDialog : public PopupDialog {
public:
    CCalendarDialog(plat::HWND owner, double scale, const CalendarTexts& texts,
                    const CalendarDateRecord& record)
        : PopupDialog(owner, scale), layout_(this), hasYearFirst_(texts.language == "ja") {
        setObjectName("calendar");
        calendar_.setDateEditEnabled(false); // a code that is scanned now would be taken for a date
        calendar_.setLocale(QLocale(hasYearFirst_ ? QLocale::Japanese : QLocale::English));
        calendar_.setDateRange(DateOf(record.minimum), DateOf(record.maximum));
        calendar_.setSelectedDate(DateOf(record.day));
        if (hasYearFirst_) PutYearFirst();
        Dress();
        connect(&calendar_, &QCalendarWidget::currentPageChanged, this, &CCalendarDialog::TakeDayAlong);
        if (year_) year_->installEventFilter(this);
        connect(&calendar_, &QCalendarWidget::clicked, this, &QDialog::accept);
        connect(&calendar_, &QCalendarWidget::activated, this, &QDialog::accept);
        layout_.setContentsMargins({});
        layout_.setSpacing(0);
        layout_.addWidget(&calendar_);
        AddToday(QString::fromStdU16String(texts.today));
        setFixedSize(sizeHint());
        calendar_.setFocus();
    }

    // Below the field, their right edges in line.
    std::optional<double> Run() {
        TakeKeysAlong();
        if (!RunAt(OwnerArea().bottomRight() + QPoint(1 - OuterSize().width(), 1))) return {};
        const QDate chosen = calendar_.selectedDate();
        return MakeDateSerial(chosen.year(), chosen.month(), chosen.day());
    }

private:
    // Qt has the month first in every language, and the year as a bare number.
    void PutYearFirst() {
        auto* month = calendar_.findChild<QToolButton*>("qt_calendar_monthbutton");
        auto* bar = year_ && month ? qobject_cast<QBoxLayout*>(year_->parentWidget()->layout()) : nullptr;
        if (!bar) return;
        bar->removeWidget(year_);
        bar->insertWidget(bar->indexOf(month), year_);
        NameYear();
    }

    void NameYear() {
        if (hasYearFirst_ && year_) year_->setText(QString("%1年").arg(calendar_.yearShown()));
    }

    // The calendar turns to another month or year without its day, as far as the month and the range have it.
    void TakeDayAlong(int year, int month) {
        NameYear();
        const QDate day = calendar_.selectedDate(), first(year, month, 1);
        if (day.year() == year && day.month() == month) return;
        calendar_.setSelectedDate(first.addDays(std::min(day.day(), first.daysInMonth()) - 1));
    }

    // The days have the keys again once the year is typed, and Qt has then written its bare number.
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (watched == year_ && event->type() == QEvent::Show) calendar_.setFocus();
        if (watched == year_ && event->type() == QEvent::Paint) NameYear();
        return PopupDialog::eventFilter(watched, event);
    }

    void AddToday(const QString& caption) {
        const QDate today = QDate::currentDate();
        if (today < calendar_.minimumDate() || today > calendar_.maximumDate()) return;
        auto* button = new QPushButton(caption, this);
        button->setAutoDefault(false); // Enter takes the day
        button->setFlat(true);
        button->setStyleSheet(FontSize());
        connect(button, &QPushButton::clicked, this, [this] {
            calendar_.setSelectedDate(QDate::currentDate());
            calendar_.setFocus();
        });
        layout_.addWidget(button);
    }

    QString FontSize() const {
        constexpr int textHeight = 13;
        return QString("* { font-size: %1px; }").arg(qRound(textHeight * Scale()));
    }

    void Dress() {
        constexpr int arrowSize = 14;
        calendar_.setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
        calendar_.setStyleSheet(
            titleLook + FontSize() +
            QString("QToolButton { qproperty-iconSize: %1px; }").arg(qRound(arrowSize * Scale())));
        QTextCharFormat day;
        day.setBackground(Qt::white);
        day.setForeground(Qt::black);
        calendar_.setHeaderTextFormat(day);
        for (const Qt::DayOfWeek weekend : {Qt::Saturday, Qt::Sunday})
            calendar_.setWeekdayTextFormat(weekend, {});
        calendar_.ensurePolished();
    }

    QVBoxLayout layout_;
    const bool hasYearFirst_;
    Month calendar_{this};
    QToolButton* const year_ = calendar_.findChild<QToolButton*>("qt_calendar_yearbutton");
};

} // namespace

std::optional<double> RunCalendar(plat::HWND owner, double scale, const CalendarTexts& texts,
                                  const CalendarDateRecord& record) {
    return CCalendarDialog(owner, scale, texts, record).Run();
}
