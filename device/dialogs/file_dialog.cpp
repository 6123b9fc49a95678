#include "device/dialogs/questions.h"
#include "engine/classes/files/file_messages.h"
#include "platform/base/text/codepage.h"
#include "platform/ui/services/boxes.h"

#include <QStringList>

void ShowFileDialog(const DialogPlace& place, ShellFileSelectionBox& question) {
    constexpr int chosen = 0, stoppedByUser = 21, localApplication = 9005;
    const QString asker =
        question.origin.empty() ? place.texts.OfEngine(localApplication) : TextFromNarrow(question.origin);
    plat::FileQuestion asked{.save = question.saves,
                             .asker = (place.texts(Say::Application) + ' ' + asker).toStdU16String(),
                             .title = plat::FromNarrow(question.title),
                             .defaultExtension = plat::FromNarrow(question.defaultExtension),
                             .fileName = plat::WideFromUtf8(question.fileName)};
    for (const QString& item : TextFromNarrow(question.filter).split('/')) {
        const QString name = item.section('=', 0, 0), patterns = item.section('=', 1);
        if (!name.isEmpty() && !patterns.isEmpty())
            asked.filters.emplace_back(name.toStdU16String(), // to scripts "*.*" is every file
                                       patterns == "*.*" ? u"*" : patterns.toStdU16String());
    }
    const bool isChosen = plat::AskFile(place.owner, asked);
    if (isChosen) question.fileName = plat::Utf8FromWide(asked.fileName);
    question.answer = isChosen ? chosen : stoppedByUser;
}
