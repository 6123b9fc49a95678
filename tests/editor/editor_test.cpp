#include "tests/editor/editor_test.h"

#include <QApplication>

void EditorTest::SetUp() {
    Start();
    node_.folder = Path("work");
    node_.stored = std::make_shared<StoredFile>(Context().services.places);
}

void EditorTest::Close() {
    if (doc_) Documents().CloseWithoutAsking(*std::exchange(doc_, nullptr));
}

void EditorTest::Show(std::unique_ptr<CGenericFileDoc> document, const QString& extension,
                      const std::string& bytes) {
    Close();
    Write("work/file." + extension, bytes);
    doc_ = document.get();
    doc_->SetPath(Path("work/file." + extension));
    doc_->SetContent(bytes);
    Documents().Open(MakeFrame(std::move(document)));
    Settle();
}

void EditorTest::OpenScript(const std::string& bytes) {
    Show(std::make_unique<COzrDoc>(Context(), node_, node_, node_), "ozr", bytes);
}

void EditorTest::OpenInProject(const QString& extension, const std::string& bytes) {
    Show(std::make_unique<CDocBase>(Context(), node_), extension, bytes);
}

void EditorTest::OpenLoose(const QString& extension, const std::string& bytes, bool asUnicode) {
    auto document = std::make_unique<CGenericFileDoc>(Context());
    if (asUnicode) document->PreferUnicodeViewer();
    Show(std::move(document), extension, bytes);
}

void EditorTest::Compose(const QString& finished, const QString& unfinished) {
    QInputMethodEvent event(unfinished, {});
    event.setCommitString(finished);
    QCoreApplication::sendEvent(QApplication::focusWidget(), &event);
    Settle();
}
