#include "designer/base/extensions/extension_wnd.h"

#include "designer/base/commands/commands.h"
#include "designer/base/files/encodings.h"
#include "designer/base/services.h"
#include "designer/base/status_bar.h"
#include "designer/base/texts/error_message.h"
#include "designer/base/texts/icons.h"

#include <QAction>
#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QMenu>
#include <QPainter>
#include <algorithm>
#include <charconv>

namespace {

constexpr size_t selectionSize = 1024, statusSize = 256;

constexpr std::pair<std::string_view, uint32_t> standardIds[] = {
    {"edit.delete", YDEX_ID_DELETE}, {"edit.copy", YDEX_ID_COPY},   {"edit.cut", YDEX_ID_CUT},
    {"edit.find", YDEX_ID_FIND},     {"edit.paste", YDEX_ID_PASTE}, {"edit.replace", YDEX_ID_REPLACE},
    {"edit.undo", YDEX_ID_UNDO},     {"edit.redo", YDEX_ID_REDO},   {"edit.selectAll", YDEX_ID_SELECT_ALL},
};

CommandState StateOfBits(uintptr_t bits) {
    return {.isEnabled = !(bits & YDEX_STATE_DISABLE),
            .isChecked =
                !(bits & YDEX_STATE_UNCHECK) && (bits & (YDEX_STATE_CHECK | YDEX_STATE_INDETERMINATE))};
}

template <class Target>
Target* PointerIn(intptr_t word) {
    return reinterpret_cast<Target*>(word);
}

} // namespace

CExtensionWnd::CExtensionWnd(const Services& services, const EditorExtension& extension, IExtensionHost& host,
                             QWidget* parent)
    : QWidget(parent), services_(services), extension_(extension), host_(host) {
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    editor_ = static_cast<QWidget*>(extension.record.createWindow(static_cast<QWidget*>(this), Receive));
    if (!editor_) return;
    column->addWidget(editor_);
    setFocusProxy(editor_);
    qApp->installEventFilter(this);
}

CExtensionWnd::~CExtensionWnd() {
    qApp->removeEventFilter(this);
}

intptr_t CExtensionWnd::Send(uint32_t message, uintptr_t wParam, const void* lParam) {
    return editor_ ? extension_.record.receive(editor_, message, wParam, reinterpret_cast<intptr_t>(lParam))
                   : 0;
}

void CExtensionWnd::SetContent(std::string_view bytes) {
    Send(YDEX_SET_CONTENT, bytes.size(), std::string(bytes).c_str());
    givesContent_ = extension_.isText && (bytes.empty() || Send(YDEX_GET_CONTENT) > 0);
}

std::string CExtensionWnd::GetContent() {
    std::string bytes(static_cast<size_t>(std::max<intptr_t>(Send(YDEX_GET_CONTENT), 0)), '\0');
    if (!bytes.empty()) Send(YDEX_GET_CONTENT, bytes.size(), bytes.data());
    return bytes;
}

QString CExtensionWnd::GetSelectionText() {
    char text[selectionSize + 1] = {};
    return Send(YDEX_GET_SELECTION, selectionSize, text) ? QString::fromUtf8(text, -1) : QString();
}

void CExtensionWnd::SetSavePoint() {
    Send(YDEX_SET_SAVE_POINT);
}

void CExtensionWnd::EmptyUndoBuffer() {
    Send(YDEX_EMPTY_UNDO);
}

bool CExtensionWnd::PreparePrinting(QPrinter& printer) {
    return Send(YDEX_PREPARE_PRINTING, 0, &printer) != 0;
}

void CExtensionWnd::PrintingPrepared(QPrinter& printer) {
    Send(YDEX_PRINTING_PREPARED, 0, &printer);
}

intptr_t CExtensionWnd::PrintRange(QPrinter& printer, QPainter& painter, const QRect& page, intptr_t start) {
    const YDEX_PRINT_RANGE range{
        &printer, &painter, page.x(), page.y(), page.x() + page.width(), page.y() + page.height(), start};
    return Send(YDEX_PRINT_PAGE, 0, &range);
}

intptr_t CExtensionWnd::GetPrintLength() {
    return Send(YDEX_GET_PRINT_LENGTH);
}

bool CExtensionWnd::CanPrint() {
    const std::optional<CommandState> state = StateOfId(YDEX_ID_PRINT);
    return state && state->isEnabled;
}

std::optional<uint32_t> CExtensionWnd::IdOf(std::string_view command) const {
    for (const auto& [name, id] : standardIds) {
        if (name == command) return id;
    }
    uint32_t id = 0;
    std::from_chars(command.data() + command.rfind('.') + 1, command.data() + command.size(), id);
    return id != 0 && command == extension_.CommandName(id) ? std::optional(id) : std::nullopt;
}

std::optional<CommandState> CExtensionWnd::StateOfId(uint32_t id) {
    const auto bits = static_cast<uintptr_t>(Send(YDEX_COMMAND_STATE, id));
    return bits ? std::optional(StateOfBits(bits)) : std::nullopt;
}

// The one that an item of the editor's menus stands for; empty when the editor carries it out itself.
std::string_view CExtensionWnd::DesignerCommand(uint32_t id) {
    if (id == YDEX_ID_PRINT) return "file.print";
    if (id == YDEX_ID_PRINT_PREVIEW) return "file.printPreview";
    const auto* standard = std::ranges::find(standardIds, id, &std::pair<std::string_view, uint32_t>::second);
    return standard == std::end(standardIds) || StateOfId(id) ? std::string_view() : standard->first;
}

CommandState CExtensionWnd::StateOfItem(uint32_t id) {
    const std::string_view command = DesignerCommand(id);
    return command.empty() ? StateOfId(id).value_or(CommandState{.isEnabled = false})
                           : services_.commands.StateOf(command);
}

void CExtensionWnd::ExecuteItem(uint32_t id) {
    const std::string_view command = DesignerCommand(id);
    if (command.empty())
        Send(YDEX_EXECUTE_COMMAND, id);
    else
        services_.commands.Trigger(command);
}

std::optional<CommandState> CExtensionWnd::StateOf(std::string_view command) {
    const std::optional<uint32_t> id = IdOf(command);
    if (!id) return {};
    return command == extension_.CommandName(*id) ? StateOfItem(*id) : StateOfId(*id);
}

void CExtensionWnd::Execute(std::string_view command) {
    const uint32_t id = *IdOf(command);
    if (command == extension_.CommandName(id))
        ExecuteItem(id);
    else
        Send(YDEX_EXECUTE_COMMAND, id);
}

bool CExtensionWnd::eventFilter(QObject* receiver, QEvent* event) {
    if (event->type() != QEvent::ShortcutOverride || receiver != QApplication::focusWidget() ||
        !isAncestorOf(QApplication::focusWidget()) ||
        !Send(YDEX_PRE_TRANSLATE, 0, static_cast<QKeyEvent*>(event)))
        return false;
    event->accept();
    return true;
}

intptr_t CExtensionWnd::Receive(void* window, uint32_t message, uintptr_t wParam, intptr_t lParam) {
    for (QObject* above = static_cast<QWidget*>(window); above; above = above->parent()) {
        if (auto* holder = qobject_cast<CExtensionWnd*>(above))
            return holder->Handle(message, wParam, lParam);
    }
    return 0;
}

intptr_t CExtensionWnd::Handle(uint32_t message, uintptr_t wParam, intptr_t lParam) {
    if (message == YDEX_SET_MODIFIED) {
        host_.SetModifiedByEditor(wParam != 0);
        services_.commands.UpdateSoon();
    }
    if (message == YDEX_MAY_CHANGE) return host_.CanModify() ? 0 : 1;
    if (!lParam) return 0; // all others bring a pointer
    char* text = PointerIn<char>(lParam);
    switch (message) {
    case YDEX_SET_STATUS: {
        const auto field = [&](size_t index) {
            return FromUtf8({text + index * statusSize, strnlen(text + index * statusSize, statusSize)});
        };
        services_.status.SetStatusTexts(field(0), field(1), field(2));
        return 0;
    }
    case YDEX_OPEN_FILE: return host_.OpenFile(text);
    case YDEX_GET_PATH:
        CopyToField(host_.DocumentPath(), {text, wParam}, 1);
        return !host_.DocumentPath().isEmpty();
    case YDEX_GET_PROJECT: {
        const std::optional<ProjectInfo> project = host_.ProjectOfDocument();
        if (project) project->Fill(*PointerIn<YDEX_PROJECT_INFO>(lParam));
        return project.has_value();
    }
    case YDEX_SHOW_MENU:
    case YDEX_TRACK_MENU: {
        const bool isTracked = message == YDEX_TRACK_MENU;
        const uint32_t id = TrackMenu(reinterpret_cast<const YDEX_COMMAND*>(wParam),
                                      *PointerIn<YDEX_POINT>(lParam), isTracked);
        if (id && !isTracked) ExecuteItem(id);
        return isTracked ? id : id != 0;
    }
    case YDEX_RENEW_PREVIEW: host_.RenewPreviewOfUrl(text); return 0;
    default: return 0;
    }
}

void CExtensionWnd::FillMenu(QMenu& menu, const YDEX_COMMAND* commands, bool hasOwnStates) {
    for (const YDEX_COMMAND* command = commands; command && (command->id || command->text); ++command) {
        if (command->submenu) {
            FillMenu(*menu.addMenu(command->text), command->submenu, hasOwnStates);
        } else if (command->id == 0) {
            menu.addSeparator();
        } else {
            const CommandState state = hasOwnStates ? StateOfBits(command->state) : StateOfItem(command->id);
            QAction* action = menu.addAction(IconFromSvg(command->icon ? command->icon : ""), command->text);
            action->setData(command->id);
            action->setEnabled(state.isEnabled);
            action->setCheckable(state.isChecked);
            action->setChecked(state.isChecked);
        }
    }
}

uint32_t CExtensionWnd::TrackMenu(const YDEX_COMMAND* commands, const YDEX_POINT& point, bool hasOwnStates) {
    QMenu menu(&services_.window);
    FillMenu(menu, commands, hasOwnStates);
    const QAction* chosen = RunMenu(menu, {point.x, point.y});
    return chosen ? chosen->data().toUInt() : 0;
}
