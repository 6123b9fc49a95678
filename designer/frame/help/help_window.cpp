#include "designer/frame/help/help_window.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/built_in_files.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/frame/help/class_pages.h"
#include "engine/lang/ozr_lang_context.h"

#include <QListWidget>
#include <QRegularExpression>
#include <QScreen>
#include <QSplitter>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextTable>

namespace {

constexpr const char *kGuide = "designer.md", *kLanguage = "language.md";
constexpr int kPageRole = Qt::UserRole;

// Pictures and links to pages that are not built in would lead nowhere.
QString BuiltInPage(const QString& name) {
    static const QRegularExpression kPictures(R"(!\[[^\]]*\]\([^)]*\))");
    static const QRegularExpression kOtherLinks(R"(\[([^\]]*)\]\((?!designer\.md|language\.md)[^)]*\))");
    const std::string folder = TextLanguage() == LanguageId::Japanese ? "docs/ja/" : "docs/";
    return FromUtf8(ReadBuiltIn(folder + name.toStdString())).remove(kPictures).replace(kOtherLinks, "\\1");
}

// Qt sets Markdown tightly.
void GiveAir(QTextDocument& document) {
    for (QTextBlock block = document.begin().next(); block.isValid(); block = block.next()) {
        if (block.blockFormat().headingLevel() == 0) continue;
        QTextBlockFormat format;
        format.setTopMargin(20);
        format.setBottomMargin(6);
        QTextCursor(block).mergeBlockFormat(format);
    }
    for (QTextFrame* frame : document.rootFrame()->childFrames()) {
        auto* table = qobject_cast<QTextTable*>(frame);
        if (!table) continue;
        QTextTableFormat format = table->format();
        format.setBorderCollapse(true);
        format.setBorderBrush(QApplication::palette().mid());
        format.setCellPadding(4);
        table->setFormat(format);
    }
}

} // namespace

class HelpWindow::Browser : public QSplitter {
public:
    explicit Browser(const Places& places)
        : classes_(ReadClassPages(LanguageFolder(places))),
          filter_(new QLineEdit),
          index_(new QListWidget),
          text_(new QTextBrowser) {
        setObjectName("help");
        setWindowTitle(Tr("help.title"));
        setContentsMargins(8, 8, 8, 8);
        setChildrenCollapsible(false);
        addWidget(MakeIndex());
        addWidget(text_);
        setStretchFactor(1, 1);
        text_->setOpenLinks(false);
        text_->document()->setDocumentMargin(16);
        const int line = fontMetrics().height();
        resize(QSize(line * 66, line * 44).boundedTo(screen()->availableSize() * 0.9));
        setSizes({line * 14, line * 52});
        connect(text_, &QTextBrowser::anchorClicked, this, [this](const QUrl& link) { Show(link.path()); });
        connect(addAction(QString(), QKeySequence::Cancel), &QAction::triggered, this, &QWidget::close);
    }

    void LookUp(const QString& keyword) {
        filter_->clear();
        text_->setFocus();
        const QString name = keyword.section('.', 0, 0);
        if (keyword.isEmpty()) {
            Show(kGuide);
        } else if (classes_.contains(name)) {
            Show(classes_.find(name)->first);
            text_->scrollToAnchor(keyword.section('.', 1).toLower());
        } else if (BuiltInPage(kLanguage).contains(
                       QRegularExpression("[`\\n]" + QRegularExpression::escape(keyword) + "[` (]"))) {
            Show(kLanguage);
            FindInCode(keyword);
        } else {
            ShowIndex();
        }
    }

private:
    QWidget* MakeIndex() {
        const auto add = [this](const char* icon, const QString& title, const QString& page) {
            (new QListWidgetItem(Icon(icon), title, index_))->setData(kPageRole, page);
        };
        add("help", Tr("help.guideTitle"), kGuide);
        add("documents", Tr("help.languageTitle"), kLanguage);
        for (const auto& entry : classes_) add("package", entry.first, entry.first);
        filter_->setPlaceholderText(Tr("help.filter"));
        index_->setIconSize({16, 16});
        filter_->setClearButtonEnabled(true);
        NameField(*filter_, "help.filter");
        connect(filter_, &QLineEdit::textChanged, this, &Browser::Filter);
        connect(index_, &QListWidget::currentItemChanged, this, [this](const QListWidgetItem* item) {
            if (item) Load(item->data(kPageRole).toString());
        });
        auto* side = new QWidget;
        auto* column = new QVBoxLayout(side);
        column->setContentsMargins({});
        column->addWidget(filter_);
        column->addWidget(index_);
        return side;
    }

    void Filter(const QString& part) {
        for (int row = 0; row < index_->count(); ++row)
            index_->setRowHidden(row, !index_->item(row)->text().contains(part, Qt::CaseInsensitive));
    }

    void Show(const QString& page) {
        for (int row = 0; row < index_->count(); ++row) {
            if (index_->item(row)->data(kPageRole) == page) index_->setCurrentRow(row);
        }
    }

    void Load(const QString& page) {
        if (classes_.contains(page)) return text_->setHtml(classes_.at(page));
        text_->setMarkdown(BuiltInPage(page));
        GiveAir(*text_->document());
    }

    void FindInCode(const QString& word) {
        text_->moveCursor(QTextCursor::Start);
        while (text_->find(word, QTextDocument::FindWholeWords | QTextDocument::FindCaseSensitively)) {
            if (text_->textCursor().charFormat().fontFixedPitch()) return;
        }
    }

    void ShowIndex() {
        index_->setCurrentRow(-1);
        QStringList links;
        for (const auto& entry : classes_)
            links << QString("<a href=\"%1\">%1</a>").arg(entry.first.toHtmlEscaped());
        text_->setHtml(QString("<h1>%1</h1><p><a href=\"%2\">%3</a></p><p><a href=\"%4\">%5</a></p><p>%6</p>")
                           .arg(Tr("help.index"), kGuide, Tr("help.guideTitle"), kLanguage,
                                Tr("help.languageTitle"), links.join(" · ")));
        filter_->setFocus();
    }

    const ClassPages classes_;
    QLineEdit* filter_;
    QListWidget* index_;
    QTextBrowser* text_;
};

HelpWindow::HelpWindow(const Places& places) : places_(places) {}

HelpWindow::~HelpWindow() = default;

void HelpWindow::ShowHelp(const QString& keyword) {
    if (!browser_) browser_ = std::make_unique<Browser>(places_);
    browser_->setWindowState(browser_->windowState() & ~Qt::WindowMinimized);
    browser_->show();
    browser_->LookUp(keyword);
    browser_->raise();
    browser_->activateWindow();
}

void HelpWindow::Close() {
    browser_.reset();
}
