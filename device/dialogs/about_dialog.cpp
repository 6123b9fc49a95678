#include "device/dialogs/own_dialogs.h"
#include "device/frame/program_icon.h"
#include "device/root/system_values.h"

#include <QLabel>
#include <QPlainTextEdit>

namespace {

QString FormatVersionText() {
    return QString::asprintf("Version %s / Ozr Engine %.3f+p%d", ProductVersionText('.').c_str(),
                             deviceEngineVersion, static_cast<int>(deviceEngineVersion * 100000.0) % 100);
}

class AboutDialog : public ShellDialog {
public:
    explicit AboutDialog(const DialogPlace& itsPlace) : ShellDialog(itsPlace, Say::AboutTitle, false) {
        constexpr int pictureSize = 64, noticeHeight = 96;
        QPalette colors = palette();
        colors.setColor(QPalette::Window, Qt::white);
        colors.setColor(QPalette::WindowText, Qt::black);
        setPalette(colors);
        QLabel* picture = AddCentred({});
        picture->setPixmap(ProgramIcon(pictureSize));
        QLabel* product = AddCentred(place.texts(Say::Product));
        QFont font = product->font();
        font.setBold(true);
        product->setFont(font);
        AddCentred(FormatVersionText());
        AddCentred(place.texts(Say::Copyright));
        auto* notice = new QPlainTextEdit(place.texts(Say::Libraries) +
                                          "\nzlib\nCopyright (C) 1995-2022 Jean-loup Gailly and Mark Adler"
                                          "\nQt, OpenSSL, PCRE2, Expat, libpng, LibTIFF");
        notice->setReadOnly(true);
        notice->setFocusPolicy(Qt::NoFocus);
        notice->setFixedHeight(noticeHeight);
        Add(notice);
    }

private:
    QLabel* AddCentred(const QString& text) {
        QLabel* label = AddText(text);
        label->setAlignment(Qt::AlignCenter);
        return label;
    }
};

} // namespace

void RunAboutDialog(const DialogPlace& place) {
    AboutDialog(place).Run();
}
