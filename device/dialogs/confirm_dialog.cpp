#include "device/dialogs/questions.h"
#include "engine/classes/runtime/runtime_messages.h"
#include "platform/base/files/file_names.h"

namespace {

class ConfirmDialog : public WarningDialog {
public:
    ConfirmDialog(const DialogPlace& itsPlace, const ShellExecConfirm& question)
        : WarningDialog(itsPlace, itsPlace.texts(Say::StartsProgram)) {
        AddAsker(question.origin);
        AddValue(Say::Program, QString::fromStdString(plat::Utf8FromName(question.program)));
        if (!question.parameters.empty()) AddValue(Say::Parameters, TextFromNarrow(question.parameters));
    }
};

} // namespace

void RunConfirmDialog(const DialogPlace& place, ShellExecConfirm& question) {
    constexpr int agreed = 0, stoppedByUser = 22;
    question.answer = ConfirmDialog(place, question).RunGuarded() ? agreed : stoppedByUser;
}
