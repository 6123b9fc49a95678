#include "designer/base/documents/document_area.h"

#include "designer/base/documents/tab_sign.h"
#include "designer/base/programs/wait.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"

#include <QAction>
#include <QCloseEvent>
#include <QDrag>
#include <QMdiSubWindow>
#include <QMenu>
#include <QPainter>
#include <QTabBar>
#include <QTextDocument>
#include <QTimer>
#include <algorithm>
#include <utility>

namespace {

class DocumentWindow : public QMdiSubWindow {
public:
    DocumentWindow(DocumentArea& area, std::unique_ptr<CChildFrameBase> frame) : area_(area) {
        Document& document = frame->GetDocument();
        setWidget(frame.release());
        // Beside the designer's own Ctrl+W neither would fire.
        for (QAction* action : systemMenu()->actions()) action->setShortcuts(QList<QKeySequence>());
        connect(&document, &Document::Changed, this, &DocumentWindow::Dress);
        Dress();
    }

protected:
    void closeEvent(QCloseEvent* event) override {
        event->ignore();
        // Later, since closing takes this window out of the area that is still busy with it.
        QMetaObject::invokeMethod(
            this,
            [this] {
                if (Frame()) area_.Close(Frame()->GetDocument());
            },
            Qt::QueuedConnection);
    }

private:
    CChildFrameBase* Frame() const { return static_cast<CChildFrameBase*>(widget()); }

    void Dress() {
        if (!Frame()) return;
        const Document& document = Frame()->GetDocument();
        setWindowTitle(document.Title().trimmed());
        setWindowIcon(document.TabIcon().isNull() ? FileIcon(document.Path()) : document.TabIcon());
    }

    DocumentArea& area_;
};

Document* DocumentOf(const QMdiSubWindow* window) {
    const auto* frame = window ? qobject_cast<CChildFrameBase*>(window->widget()) : nullptr;
    return frame ? &frame->GetDocument() : nullptr;
}

QMdiSubWindow* WindowOf(const Document& document) {
    return document.Frame() ? qobject_cast<QMdiSubWindow*>(document.Frame()->parentWidget()) : nullptr;
}

TabSign& SignOn(QTabBar& tabs, int index) {
    if (auto* sign = static_cast<TabSign*>(tabs.tabButton(index, QTabBar::LeftSide))) return *sign;
    auto* sign = new TabSign;
    tabs.setTabButton(index, QTabBar::LeftSide, sign);
    return *sign;
}

// A document that comes to the front by itself takes no keys from the pane in which somebody works.
class PaneWithKeys {
public:
    explicit PaneWithKeys(const DocumentArea& area) {
        QWidget* each = area.window()->focusWidget();
        for (; each && each != &area; each = each->parentWidget()) widgets_.emplace_back(each);
        if (each) widgets_.clear();
    }
    // A cell of the properties goes with its form, and leaves the keys to its pane.
    ~PaneWithKeys() {
        const auto left = std::ranges::find_if(widgets_, [](const QPointer<QWidget>& each) {
            return each && each->isVisible() && each->focusPolicy() & Qt::TabFocus;
        });
        if (left != widgets_.end()) (*left)->setFocus();
    }
    PaneWithKeys(const PaneWithKeys&) = delete;
    PaneWithKeys& operator=(const PaneWithKeys&) = delete;

private:
    std::vector<QPointer<QWidget>> widgets_; // the one with the focus, and what it lies in
};

// An editor whose text is being dragged is still at work on that, and goes with the drag.
void LetGo(std::unique_ptr<QWidget> frame) {
    const auto* drag = frame->findChild<QDrag*>();
    if (!drag) return;
    frame->hide();
    QObject::connect(drag, &QObject::destroyed, frame.release(), &QObject::deleteLater);
}

} // namespace

DocumentArea::DocumentArea(QWidget* parent) : QMdiArea(parent) {
    setObjectName("documents");
    SetHint(Tr("document.none"));
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setDocumentMode(true);
    setTabsClosable(true);
    setTabsMovable(true);
    setActivationOrder(ActivationHistoryOrder);
    Arrange(Arrangement::Tabs);
    connect(this, &QMdiArea::subWindowActivated, this, &DocumentArea::OnSubWindowActivated);
}

DocumentArea::~DocumentArea() {
    blockSignals(true);
}

CChildFrameBase& DocumentArea::Open(std::unique_ptr<CChildFrameBase> owned, const QRect& place) {
    CChildFrameBase& frame = *owned;
    Document* document = &frame.GetDocument();
    const auto tellIfActive = [this, document] {
        if (document == active_) Q_EMIT ActiveDocumentChanged();
    };
    QMdiSubWindow* window = addSubWindow(new DocumentWindow(*this, std::move(owned)));
    connect(document, &Document::Changed, this, tellIfActive);
    connect(document, &Document::Changed, this, &DocumentArea::DressTabs);
    connect(&frame, &CChildFrameBase::PageChanged, this, tellIfActive);
    Q_EMIT Opened(document);
    if (viewMode() == TabbedView) {
        window->showMaximized();
    } else {
        if (place.isEmpty())
            window->resize(viewport()->size() * 3 / 4);
        else
            window->setGeometry(place);
        window->show();
    }
    DressTabs();
    Activate(*document);
    return frame;
}

void DocumentArea::Activate(Document& document) {
    QMdiSubWindow* window = WindowOf(document);
    if (!window) return;
    if (window->isMinimized()) window->showNormal();
    setActiveSubWindow(window);
    SetActive(&document);
    document.Frame()->TakeKeys();
}

QRect DocumentArea::PlaceOf(const Document& document) const {
    const QMdiSubWindow* window = WindowOf(document);
    return window && !window->geometry().isEmpty() ? window->geometry() : QRect(0, 0, 640, 480);
}

std::vector<Document*> DocumentArea::Documents() const {
    std::vector<Document*> documents;
    for (const QMdiSubWindow* window : subWindowList()) {
        if (Document* document = DocumentOf(window)) documents.push_back(document);
    }
    return documents;
}

// For loops that ask: a document can be closed behind a question.
std::vector<QPointer<Document>> DocumentArea::GuardedDocuments() const {
    const std::vector<Document*> all = Documents();
    return {all.begin(), all.end()};
}

bool DocumentArea::MayClose(Document& document) {
    const PaneWithKeys pane(*this);
    if (!document.SaveQuestion().isEmpty()) Activate(document); // the user sees what the question is about
    return document.SaveModified();
}

bool DocumentArea::MayCloseAll() {
    return std::ranges::all_of(GuardedDocuments(),
                               [this](Document* each) { return !each || MayClose(*each); });
}

bool DocumentArea::Close(Document& document) {
    const QPointer<Document> alive = &document;
    if (!MayClose(document)) return false;
    if (alive) CloseWithoutAsking(document);
    return true;
}

void DocumentArea::CloseWithoutAsking(Document& document) {
    QMdiSubWindow* window = WindowOf(document);
    if (!window) return;
    const PaneWithKeys pane(*this);
    Q_EMIT Closing(&document);
    const bool wasActive = active_ == &document;
    if (wasActive) document.OnActivated(false);
    document.OnCloseDocument();
    if (wasActive) active_ = nullptr;
    std::unique_ptr<QWidget> frame(window->widget());
    window->setWidget(nullptr);
    LetGo(std::move(frame));
    removeSubWindow(window);
    window->deleteLater();
    const QList<QMdiSubWindow*> rest = subWindowList(ActivationHistoryOrder);
    if (rest.isEmpty()) {
        Q_EMIT ActiveChanged(nullptr);
        Q_EMIT ActiveDocumentChanged();
    } else if (wasActive) {
        if (viewMode() == TabbedView) rest.back()->showMaximized();
        Activate(*DocumentOf(rest.back()));
    }
}

void DocumentArea::CloseAllWithoutAsking() {
    for (Document* document : GuardedDocuments()) {
        if (document && document != active_) CloseWithoutAsking(*document);
    }
    if (active_) CloseWithoutAsking(*active_); // last, so that no other is activated in vain
}

bool DocumentArea::CloseAll() {
    if (!MayCloseAll()) return false;
    CloseAllWithoutAsking();
    return true;
}

bool DocumentArea::SaveAllModified() {
    bool areSaved = true;
    for (Document* document : GuardedDocuments())
        if (document && document->IsModified()) areSaved &= document->Save();
    return areSaved;
}

void DocumentArea::FollowFiles() {
    for (Document* document : GuardedDocuments())
        if (document) document->FollowFile();
}

// The user comes back from another program, which may have written the file.
bool DocumentArea::event(QEvent* event) {
    if (event->type() == QEvent::WindowActivate) {
        const auto follow = [this] {
            if (active_) active_->FollowFile();
        };
        QTimer::singleShot(0, this, [this, follow] { CallWhenNotWaiting(*this, follow); });
    }
    return QMdiArea::event(event);
}

// Qt calls no window active while another program is in front; here the last one stays so.
void DocumentArea::OnSubWindowActivated() {
    if (Document* document = DocumentOf(currentSubWindow())) SetActive(document);
}

void DocumentArea::SetActive(Document* document) {
    if (document == active_) return;
    if (Document* before = std::exchange(active_, document)) before->OnActivated(false);
    document->OnActivated(true);
    document->Frame()->TakeKeys();
    Q_EMIT ActiveChanged(document);
    Q_EMIT ActiveDocumentChanged();
}

// Qt reports nothing for the tab of the document in front, but whoever clicks it wants to type there.
void DocumentArea::OnTabClicked(int index) {
    if (active_ && subWindowList().value(index) == WindowOf(*active_)) active_->Frame()->TakeKeys();
}

void DocumentArea::Arrange(Arrangement arrangement) {
    setViewMode(arrangement == Arrangement::Tabs ? TabbedView : SubWindowView);
    DressTabs();
    if (arrangement == Arrangement::Cascade) {
        cascadeSubWindows();
        for (QMdiSubWindow* window : subWindowList()) window->resize(viewport()->size() * 3 / 4);
    } else if (arrangement != Arrangement::Tabs) {
        Tile(arrangement == Arrangement::TileAcross ? Qt::Horizontal : Qt::Vertical);
    }
}

void DocumentArea::Tile(Qt::Orientation orientation) {
    const QList<QMdiSubWindow*> windows = subWindowList();
    const int count = static_cast<int>(windows.size());
    const QSize all = viewport()->size();
    for (int index = 0; index < count; ++index) {
        const int width = all.width() / count, height = all.height() / count;
        windows[index]->showNormal();
        windows[index]->setGeometry(orientation == Qt::Horizontal
                                        ? QRect(index * width, 0, width, all.height())
                                        : QRect(0, index * height, all.width(), height));
    }
}

void DocumentArea::DressTabs() {
    auto* tabs = findChild<QTabBar*>(QString(), Qt::FindDirectChildrenOnly);
    if (!tabs) return;
    tabs->setExpanding(false);
    tabs->setFocusPolicy(Qt::NoFocus);
    connect(tabs, &QTabBar::tabBarClicked, this, &DocumentArea::OnTabClicked, Qt::UniqueConnection);
    tabs->setElideMode(Qt::ElideNone);
    const int longest = tabs->fontMetrics().horizontalAdvance('x') * 24;
    const std::vector<Document*> documents = Documents();
    std::vector<NamedFile> files;
    for (const Document* document : documents) files.push_back({document->NameOnTab(), document->Path()});
    const QStringList names = ShortestNames(files);
    for (int index = 0; index < tabs->count() && index < names.size(); ++index) {
        const Document& document = *documents[static_cast<size_t>(index)];
        const QString name = tabs->fontMetrics().elidedText(names[index], Qt::ElideMiddle, longest);
        tabs->setTabText(index, QString(name).replace('&', "&&"));
        const QString tip = (document.Title().trimmed() + '\n' + document.Path()).trimmed();
        tabs->setTabToolTip(index, Qt::convertFromPlainText(tip));
        SignOn(*tabs, index)
            .Show(document.IsModified(), files[static_cast<size_t>(index)].name.isWriteProtected);
    }
}

void DocumentArea::SetHint(const QString& hint) {
    hint_ = hint;
    viewport()->update();
}

void DocumentArea::paintEvent(QPaintEvent*) {
    QPainter(viewport()).fillRect(viewport()->rect(), palette().window().color().darker(104));
    if (subWindowList().isEmpty()) PaintHint(*viewport(), hint_);
}
