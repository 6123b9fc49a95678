// The middle of the main window: the open documents, as tabs or as windows.
#pragma once

#include "designer/base/documents/child_frame_base.h"

#include <QMdiArea>
#include <QPointer>

class DocumentArea : public QMdiArea {
    Q_OBJECT

public:
    explicit DocumentArea(QWidget* parent = nullptr);
    ~DocumentArea() override;

    // It becomes the active one and takes the focus. The place counts when documents are windows.
    CChildFrameBase& Open(std::unique_ptr<CChildFrameBase> frame, const QRect& place = {});
    void Activate(Document& document);
    QRect PlaceOf(const Document& document) const; // never empty

    Document* Active() const { return active_; }
    std::vector<Document*> Documents() const;

    // Asks whether changes shall be saved. False when the user wants to keep the document as it is.
    bool MayClose(Document& document);
    bool MayCloseAll();
    void CloseWithoutAsking(Document& document);
    void CloseAllWithoutAsking();
    bool Close(Document& document); // asks first; the document is gone when it returns true
    bool CloseAll();                // asks all first; one refusal leaves all open

    bool SaveAllModified(); // without asking; false when one of them was not saved
    void FollowFiles();     // of all documents

    void SetHint(const QString& hint); // what it says while no document is open

    enum class Arrangement { Tabs, Cascade, TileAcross, TileDown };
    void Arrange(Arrangement arrangement);

Q_SIGNALS:
    void Opened(Document* document); // before it shows: higher rooms may add their pages
    void Closing(Document* document);
    void ActiveChanged(Document* document); // null when the last one has closed
    void ActiveDocumentChanged();           // that, or its title, flags or page

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    std::vector<QPointer<Document>> GuardedDocuments() const;
    void SetActive(Document* document);
    void OnSubWindowActivated();
    void OnTabClicked(int index);
    void DressTabs();
    void Tile(Qt::Orientation orientation);

    QPointer<Document> active_;
    QString hint_;
};
