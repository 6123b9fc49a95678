#include "designer/base/documents/document.h"

#include "designer/base/files/paths.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/texts.h"

void Document::SetTitle(const QString& name, const QString& marks) {
    name_ = name;
    if (title_ == name + marks) return;
    title_ = name + marks;
    Q_EMIT Changed();
}

void Document::SetTabIcon(const QIcon& icon) {
    icon_ = icon;
    Q_EMIT Changed();
}

void Document::SetModified(bool isModified) {
    if (std::exchange(isModified_, isModified) != isModified) Q_EMIT Changed();
}

TabName Document::NameOnTab() const {
    return {.file = Path().isEmpty() ? name_ : GetFileNameOfPath(Path())};
}

QString Document::SaveQuestion() const {
    if (!isModified_) return {};
    return Tr("document.saveChanges", Path().isEmpty() ? name_ : GetFileNameOfPath(Path()));
}

bool Document::SaveModified() {
    const QString question = SaveQuestion();
    if (question.isEmpty()) return true;
    const int answer = ShowBox(question, plat::MB_YESNOCANCEL | plat::MB_ICONEXCLAMATION);
    return answer == plat::IDNO || (answer == plat::IDYES && Save());
}
