#include "designer/frame/help/about_dlg.h"

#include "designer/base/services.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "engine/vm/context/ozr_context.h"

#include <QDialog>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QLabel>

void ShowAboutBox(QWidget& parent) {
    QDialog dialog(&parent);
    dialog.setWindowTitle(Tr("about.title"));
    auto* picture = new QLabel;
    picture->setPixmap(Icon("designer").pixmap({64, 64}, parent.devicePixelRatio()));
    auto* version = new QLabel(
        Tr("about.version", designerVersion, QString::number(OzrContext::GetApiVersion(), 'f', 3)));
    version->setObjectName("about.version");
    version->setTextInteractionFlags(Qt::TextSelectableByMouse);
    version->setForegroundRole(QPalette::Link);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Ok);
    QObject::connect(buttons, &QDialogButtonBox::accepted, &dialog, &QDialog::accept);
    auto* grid = new QGridLayout(&dialog);
    grid->setSizeConstraint(QLayout::SetFixedSize);
    grid->setContentsMargins(20, 20, 20, 12);
    grid->setHorizontalSpacing(20);
    grid->setVerticalSpacing(12);
    grid->addWidget(picture, 0, 0, 3, 1, Qt::AlignTop);
    grid->addWidget(
        new QLabel(QString("<big><big><b>%1</b></big></big><br>%2").arg(designerName, Tr("about.purpose"))),
        0, 1);
    grid->addWidget(version, 1, 1);
    grid->addWidget(new QLabel(Tr("about.credits")), 2, 1);
    grid->addWidget(buttons, 3, 0, 1, 2);
    RunDialog(dialog);
}
