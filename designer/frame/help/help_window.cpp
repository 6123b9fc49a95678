#include "designer/frame/help/help_window.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/built_in_files.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/frame/help/class_pages.h"
#include "engine/display/drawing/palette_table.h"
#include "engine/lang/ozr_lang_context.h"
#include "platform/ui/services/line_spacing.h"

#include <QAction>
#include <QBoxLayout>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QListWidget>
#include <QRegularExpression>
#include <QScreen>
#include <QScrollBar>
#include <QSplitter>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextTable>

namespace {

constexpr const char *guide = "designer.md", *language = "language.md";
// Of the built-in pages these stand in the index; links lead to the others.
constexpr const char* pages[] = {"tutorial.md",
                                 "forms.md",
                                 "controls.md",
                                 "grids.md",
                                 "documents.md",
                                 "loading.md",
                                 "files.md",
                                 "xml.md",
                                 "svg.md",
                                 "device-services.md",
                                 "projects.md",
                                 "debugging.md",
                                 "runtime.md",
                                 "version-control.md",
                                 "large-applications.md",
                                 "devices.md"};
constexpr const char* globals = "_sys_GLOBAL"; // the class whose methods are the global functions
constexpr int pageRole = Qt::UserRole;

// Pictures and links to what is not built in would lead nowhere. Not every page exists in Japanese, and
// "../" leads from one that does to an English one.
QString BuiltInPage(const QString& link) {
    static const QRegularExpression pictures(R"(!\[[^\]]*\]\([^)]*\))");
    static const QRegularExpression otherLinks(R"(\[([^\]]*)\]\((?!#|(?:\.\./)?[\w-]+\.md)[^)]*\))");
    const std::string name = link.section('/', -1).toStdString();
    std::string_view text;
    if (TextLanguage() == LanguageId::Japanese && !link.startsWith("../"))
        text = ReadBuiltIn("docs/ja/" + name);
    if (text.empty()) text = ReadBuiltIn("docs/" + name);
    return FromUtf8(text).remove(pictures).replace(otherLinks, "\\1");
}

QString TitleOf(const QString& page) {
    return page.section('\n', 0, 0).remove("# ").section(':', 0, 0);
}

// As the links of the pages spell it.
QString AnchorOf(const QString& heading) {
    static const QRegularExpression marks(R"([^\w\s-])", QRegularExpression::UseUnicodePropertiesOption);
    return heading.toLower().remove(marks).replace(' ', '-');
}

bool IsWordOfLanguage(const QString& word) {
    return BuiltInPage(language).contains(
        QRegularExpression("[`\\n]" + QRegularExpression::escape(word) + "[` (]"));
}

QString Link(const QString& target, const QString& text) {
    return QString("<a href=\"%1\">%2</a>").arg(target.toHtmlEscaped(), text.toHtmlEscaped());
}

QString HtmlOf(const ClassPage& page) {
    const QString guideLink = page.guide.isEmpty()
                                  ? QString()
                                  : "<p>" + Link(page.guide, TitleOf(BuiltInPage(page.guide))) + "</p>";
    return QString(page.html).replace("</h1>", "</h1>" + guideLink);
}

// In a table a bar is written with a backslash, which Qt leaves in code.
void MendBars(QTextDocument& document) {
    const QString written = "\\|";
    for (QTextCursor bar = document.find(written); !bar.isNull(); bar = document.find(written, bar))
        bar.insertText("|", bar.charFormat());
}

// A cell that names a colour has it, in place of the page's picture.
void ShowColors(QTextTable& table) {
    for (int row = 0; row < table.rows(); row++)
        for (int column = 0; column < table.columns(); column++) {
            QTextTableCell cell = table.cellAt(row, column);
            QTextCursor text = cell.firstCursorPosition();
            const QByteArray name = text.block().text().toLatin1();
            const auto* named = std::ranges::find_if(
                PaletteTable::names, [&](const OzrConstantEntry& each) { return name == each.name; });
            if (named == PaletteTable::names.end() || named->integer == 0) continue;
            const QColor color(PaletteTable::firstColors[size_t(named->integer) - 1]);
            QTextCharFormat format = cell.format();
            format.setBackground(color);
            cell.setFormat(format);
            format = {};
            format.setForeground(qGray(color.rgb()) < 128 ? Qt::white : Qt::black);
            text.movePosition(QTextCursor::EndOfBlock, QTextCursor::KeepAnchor);
            text.mergeCharFormat(format);
        }
}

// Those of the cells show with each Qt; those of a table that collapse, only up to 6.4.
void DrawLines(QTextTable& table) {
    for (int row = 0; row < table.rows(); row++)
        for (int column = 0; column < table.columns(); column++) {
            QTextTableCell cell = table.cellAt(row, column);
            QTextTableCellFormat format = cell.format().toTableCellFormat();
            format.setBorder(1);
            format.setBorderStyle(QTextFrameFormat::BorderStyle_Solid);
            format.setBorderBrush(Qt::gray); // shows in light and dark
            cell.setFormat(format);
        }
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
        format.setCellPadding(4);
        table->setFormat(format);
        DrawLines(*table);
        ShowColors(*table);
    }
}

// Qt lets an input method write into a page that no key can change.
class PageView : public QTextBrowser {
public:
    using QTextBrowser::QTextBrowser;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override {
        return query == Qt::ImEnabled ? QVariant(false) : QTextBrowser::inputMethodQuery(query);
    }

protected:
    void inputMethodEvent(QInputMethodEvent* event) override { event->ignore(); }
};

} // namespace

class HelpWindow::Browser : public QSplitter {
public:
    explicit Browser(const Places& places)
        : classes_(ReadClassPages(LanguageFolder(places))),
          filter_(new QLineEdit),
          index_(NewHintedList(Tr("help.nothing"))),
          text_(new PageView) {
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
        const int frame = 2 * index_->frameWidth() + index_->verticalScrollBar()->sizeHint().width();
        const int side = std::max(line * 14, index_->sizeHintForColumn(0) + frame);
        setSizes({side, line * 66 - side});
        connect(text_, &QTextBrowser::anchorClicked, this,
                [this](const QUrl& link) { Follow(link.path(), link.fragment()); });
        connect(addAction(QString(), QKeySequence::Cancel), &QAction::triggered, this, &QWidget::close);
    }

    void LookUp(const QString& keyword) {
        filter_->clear();
        text_->setFocus();
        if (keyword.isEmpty()) return Show(guide);
        const QString member = keyword.section('.', -1);
        const QStringList owners = OwnersOf(member);
        const auto named = classes_.find(keyword.section('.', 0, 0));
        // A class's page lacks the members that it inherits.
        if (named != classes_.end() &&
            (member == keyword || named->second.HasMember(member) || owners.isEmpty()))
            return Show(named->first, member == keyword ? QString() : member);
        if (member == keyword && owners.contains(globals)) return Show(globals, member);
        if (IsWordOfLanguage(keyword)) return ShowWordOfLanguage(keyword);
        if (owners.size() == 1) return Show(owners.first(), member);
        owners.isEmpty() ? ShowIndex() : ShowOwners(member, owners);
    }

private:
    QWidget* MakeIndex() {
        const auto add = [this](const char* icon, const QString& title, const QString& page) {
            (new QListWidgetItem(Icon(icon), title, index_))->setData(pageRole, page);
        };
        add("help", Tr("help.guideTitle"), guide);
        add("documents", Tr("help.languageTitle"), language);
        for (const char* page : pages) add("documents", TitleOf(BuiltInPage(page)), page);
        add("script", Tr("help.globals"), globals);
        for (const auto& entry : classes_) {
            if (entry.first != globals) add("package", entry.first, entry.first);
        }
        filter_->setPlaceholderText(Tr("help.filter"));
        index_->setIconSize({16, 16});
        filter_->setClearButtonEnabled(true);
        NameField(*filter_, "help.filter");
        connect(filter_, &QLineEdit::textChanged, this, &Browser::Filter);
        connect(index_, &QListWidget::currentItemChanged, this, [this](const QListWidgetItem* item) {
            if (item) Load(item->data(pageRole).toString());
        });
        auto* side = new QWidget;
        auto* column = new QVBoxLayout(side);
        column->setContentsMargins({});
        column->addWidget(filter_);
        column->addWidget(index_);
        return side;
    }

    // The member of that name, else the first with that part; empty for none.
    QString MemberLike(const QString& page, const QString& part) const {
        const auto found = classes_.find(page);
        if (part.isEmpty() || found == classes_.end()) return {};
        if (found->second.HasMember(part)) return part;
        return found->second.members.filter(part, Qt::CaseInsensitive).value(0);
    }

    QStringList OwnersOf(const QString& member) const {
        QStringList owners;
        for (const auto& [name, page] : classes_) {
            if (page.HasMember(member)) owners << name;
        }
        return owners;
    }

    // By a part of a page's title, or of a member's name.
    void Filter(const QString& text) {
        for (int row = 0; row < index_->count(); ++row) {
            const QListWidgetItem& item = *index_->item(row);
            index_->setRowHidden(row, !item.text().contains(text, Qt::CaseInsensitive) &&
                                          MemberLike(item.data(pageRole).toString(), text).isEmpty());
        }
    }

    void Follow(const QString& page, const QString& place) {
        page.isEmpty() ? ScrollToHeading(place) : Show(page, place);
    }

    // At a member of a class, or a heading of another page.
    void Show(const QString& page, const QString& place = {}) {
        index_->setCurrentRow(-1); // so that the page is loaded anew, and begins at its top
        for (int row = 0; row < index_->count(); ++row) {
            if (index_->item(row)->data(pageRole) == page) index_->setCurrentRow(row);
        }
        if (index_->currentRow() < 0) Load(page);
        classes_.contains(page) ? text_->scrollToAnchor(AnchorOfMember(place)) : ScrollToHeading(place);
    }

    void ScrollToHeading(const QString& anchor) {
        if (anchor.isEmpty()) return;
        for (QTextBlock block = text_->document()->begin(); block.isValid(); block = block.next()) {
            if (block.blockFormat().headingLevel() == 0 || AnchorOf(block.text()) != anchor) continue;
            text_->moveCursor(QTextCursor::End); // so that the heading comes to the top
            return text_->setTextCursor(QTextCursor(block));
        }
    }

    void Load(const QString& page) {
        if (classes_.contains(page)) {
            text_->setHtml(HtmlOf(classes_.at(page)));
            plat::SpaceLines(*text_->document());
            return text_->scrollToAnchor(AnchorOfMember(MemberLike(page, filter_->text())));
        }
        text_->setMarkdown(BuiltInPage(page));
        QTextCursor changes(text_->document());
        changes.beginEditBlock(); // else Qt lays out the page after each of them
        MendBars(*text_->document());
        plat::SpaceLines(*text_->document());
        GiveAir(*text_->document());
        changes.endEditBlock();
    }

    void ShowWordOfLanguage(const QString& word) {
        Show(language);
        text_->moveCursor(QTextCursor::Start);
        while (text_->find(word, QTextDocument::FindWholeWords | QTextDocument::FindCaseSensitively)) {
            if (text_->textCursor().charFormat().fontFixedPitch()) return;
        }
    }

    void ShowOwners(const QString& member, const QStringList& owners) {
        QStringList links;
        for (const QString& owner : owners) links << Link(owner + '#' + member, owner + '.' + member);
        ShowList(member, links.join("<br>"));
    }

    void ShowIndex() {
        QStringList links;
        for (const auto& entry : classes_) links << Link(entry.first, entry.first);
        const QStringList parts = {Link(guide, Tr("help.guideTitle")),
                                   Link(language, Tr("help.languageTitle")),
                                   Link(globals, Tr("help.globals")), links.join(" · ")};
        ShowList(Tr("help.index"), parts.join("</p><p>"));
        filter_->setFocus();
    }

    void ShowList(const QString& title, const QString& html) {
        index_->setCurrentRow(-1);
        text_->setHtml("<h1>" + title.toHtmlEscaped() + "</h1><p>" + html + "</p>");
        plat::SpaceLines(*text_->document());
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
