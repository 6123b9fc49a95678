#include "designer/debug/traffic/log_doc.h"

#include "designer/base/documents/document_area.h"
#include "designer/base/files/encodings.h"
#include "designer/base/services.h"
#include "designer/base/settings/designer_settings.h"
#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/base/widgets/dialog_parts.h"
#include "designer/editor/editor_context.h"
#include "designer/editor/pane/sci_edit.h"
#include "engine/text/encoding_names.h"
#include "engine/text/url_text.h"

#include <QBoxLayout>
#include <QHeaderView>
#include <QPushButton>
#include <QRegularExpression>
#include <QSplitter>
#include <QTabWidget>
#include <QTreeWidget>

namespace {

constexpr char encodingHeader[] = "YoxParamEncoding";

TextEncoding EncodingOf(const HttpHeaders& headers) {
    const QString type = FromNarrow(headers.Get("Content-Type"));
    return EncodingOfName(type.section("charset=", 1).section(';', 0, 0).remove('"').trimmed().toStdString());
}

// A mark at the body's start wins over its header, and that over an XML declaration. encodingPlain leaves
// it to the editor.
TextEncoding EncodingOfBody(const LoggedAnswer& answer) {
    static const QRegularExpression declaration(R"re(encoding=[^"]{0,98}"\s*utf-8\s*")re",
                                                QRegularExpression::CaseInsensitiveOption);
    constexpr size_t head = 200;
    if (!answer.headers.Get("Content-Encoding").empty()) return encodingPlain;
    if (answer.body.starts_with("\xEF\xBB\xBF")) return encodingUtf8;
    const QString type = FromNarrow(answer.headers.Get("Content-Type"));
    if (type.contains("charset=") || !type.contains("text/xml")) return EncodingOf(answer.headers);
    return FromNarrow(answer.body.substr(0, head)).contains(declaration) ? encodingUtf8 : encodingPlain;
}

QTreeWidget* MakeList(std::string_view name) {
    auto* list = new QTreeWidget;
    NameField(*list, name);
    list->setHeaderLabels({Tr("traffic.name"), Tr("traffic.value")});
    list->setRootIsDecorated(false);
    list->header()->resizeSection(0, 160);
    return list;
}

// A form's names are kept as they came.
std::vector<OzrUrlParam> SentParameters(const OzrHttpRequest& request) {
    if (request.method == "GET") return request.url.GetParams();
    std::vector<OzrUrlParam> fields = request.formFields;
    for (OzrUrlParam& field : fields) field.name = UrlDecode(field.name.GetMultiByte());
    return fields;
}

void FillList(QTreeWidget& list, const std::vector<OzrUrlParam>& rows, bool isUtf8 = false) {
    const auto decode = isUtf8 ? FromUtf8OrNarrow : FromNarrow;
    list.clear();
    for (const OzrUrlParam& row : rows)
        if (const QString name = decode(row.name.GetMultiByte());
            name.compare(encodingHeader, Qt::CaseInsensitive))
            list.addTopLevelItem(new QTreeWidgetItem({name, decode(row.value.GetMultiByte())}));
}

} // namespace

CLogView::CLogView(const Services& services)
    : reload(new QPushButton(Tr("traffic.reload"))),
      reveal(new QPushButton(Tr("traffic.reveal"))),
      parameters_(MakeList("traffic.parameters")),
      requestHeaders_(MakeList("traffic.sentHeaders")),
      responseHeaders_(MakeList("traffic.receivedHeaders")),
      body_(new CSciEdit(services.commands)),
      time_(new QLabel) {
    NameField(*reload, "traffic.reload");
    body_->SetFont(services.settings.Font(PaneFont::OutputView));
    body_->SetReadOnly(true);
    auto* tabs = new QTabWidget;
    tabs->addTab(parameters_, Tr("traffic.parameters"));
    tabs->addTab(requestHeaders_, Tr("traffic.sentHeaders"));
    tabs->addTab(body_, Tr("traffic.sentBody"));
    tabs->addTab(responseHeaders_, Tr("traffic.receivedHeaders"));
    auto* bottom = new QHBoxLayout;
    bottom->addWidget(time_, 1);
    bottom->addWidget(reveal);
    bottom->addWidget(reload);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(tabs);
    layout->addLayout(bottom);
    setMinimumHeight(140);
}

void CLogView::Show(const CAccessLog& log) {
    const OzrHttpRequest& request = log.request;
    const TextEncoding ofParameters = EncodingOfName(request.GetHeader(encodingHeader));
    FillList(*parameters_, SentParameters(request), ofParameters == encodingUtf8);
    FillList(*requestHeaders_, log.ShownRequestHeaders().All());
    FillList(*responseHeaders_, log.answer.headers.All());
    const TextEncoding ofBody =
        request.GetHeader("Content-Type").empty() ? ofParameters : EncodingOf(request.headers);
    body_->SetText(ofBody == encodingPlain ? FromUtf8OrNarrow(request.body)
                                           : FromUtf8(ConvertTextToUtf8(request.body, ofBody).utf8));
    time_->setText(Tr("traffic.time", QString::number(log.answer.elapsedMs * 0.001, 'f', 2)));
}

CLogDoc::CLogDoc(EditorContext& context, std::shared_ptr<CAccessLog> log)
    : CGenericFileDoc(context), log_(std::move(log)), view_(new CLogView(context.services)) {
    SetTabIcon(Icon("network"));
}

CLogDoc& CLogDoc::Open(EditorContext& context, std::shared_ptr<CAccessLog> log, bool hasRun) {
    constexpr int upperHeight = 200;
    auto made = std::make_unique<CLogDoc>(context, std::move(log));
    CLogDoc& document = *made;
    document.isScript_ = hasRun || document.log_->LooksLikeScript();
    if (document.isScript_)
        document.CreateEditor("ozr"); // the viewer has neither arrow nor breakpoints
    else if (EncodingOfBody(document.log_->answer) == encodingUtf8)
        document.PreferUnicodeViewer();
    document.FillFromAccessLog();
    auto* splitter = new QSplitter(Qt::Vertical);
    QWidget* text = document.ReleaseView();
    splitter->addWidget(document.view_);
    splitter->addWidget(text);
    splitter->setFocusProxy(text);
    splitter->setChildrenCollapsible(false);
    splitter->setStretchFactor(1, 1);
    splitter->setSizes({upperHeight, upperHeight});
    auto frame = std::make_unique<CChildFrameBase>(std::move(made));
    frame->AddPage({PageKind::File, splitter});
    context.services.documents.Open(std::move(frame));
    return document;
}

void CLogDoc::FillFromAccessLog() {
    const LoggedAnswer& answer = log_->answer;
    view_->Show(*log_);
    SetPath({}); // where an answer has been saved, there is not the next one
    // The runtime does not ask the header of a script, either.
    SetFileInfo(log_->Url(), true, isScript_ ? encodingPlain : EncodingOfBody(answer));
    SetBreakpointHost(nullptr);
    SetContent(answer.body, FromNarrow(answer.headers.Get("Content-Type")));
    SetReadOnly(true);
    log_->ShowBreakpointMarks(*this);
    SetBreakpointHost(log_.get());
    RefreshTitle();
}

void CLogDoc::RefreshTitle() {
    SetTitle(Tr("output.accessLog") + ' ' + log_->Url() +
             (log_->resent ? '[' + Tr("traffic.resent") + ']' : ""));
}
