#include "designer/editor/aids/typing_aids.h"

#include "designer/base/files/encodings.h"
#include "designer/base/texts/icons.h"
#include "designer/editor/aids/call_tips.h"
#include "designer/editor/aids/expression.h"
#include "designer/editor/aids/script_lookup.h"
#include "designer/editor/aids/words.h"
#include "designer/editor/pane/indentation.h"
#include "designer/editor/pane/shared_text.h"
#include "designer/editor/script_file.h"
#include "designer/editor/styles/word_list.h"
#include "designer/script/text/script_scanner.h"
#include "engine/text/ignore_case.h"

#include <QApplication>
#include <QGuiApplication>

namespace {

constexpr size_t longestLine = 999, longestTipWord = 199;
constexpr int iconSize = 16, listRows = 10;
constexpr size_t mostItems = 1000; // the component makes and measures a widget's item for each

// By the kinds of candidates; keywords have none.
constexpr std::string_view listIcons[] = {"complete-object", "complete-property", "complete-method",
                                          "complete-class", "complete-constant"};

// As a variable, a parameter, an object or a function. The classes know nothing of those.
bool DeclaresName(std::string_view script, std::string_view name, const OzrClassManager& classes) {
    ScriptScanner scanner(script, classes);
    bool isFunctionHead = false;
    for (int code = 0, before = 0; (code = scanner.Code()) != Tok::End; before = code, scanner.Advance()) {
        if (code == Tok::Function || code == Tok::OpenBrace) isFunctionHead = code == Tok::Function;
        const bool declares = isFunctionHead || before == Tok::Var || before == Tok::Identifier;
        if (declares && code == Tok::Identifier && EqualsIgnoreCase(scanner.Text(), name)) return true;
    }
    return false;
}

// The component crashes when it opens a list elsewhere.
bool IsOnScreen(const SciView& pane, int position) {
    const QPoint place(pane.Send(Sci::SCI_POINTXFROMPOSITION, 0, position),
                       pane.Send(Sci::SCI_POINTYFROMPOSITION, 0, position));
    return QGuiApplication::screenAt(pane.viewport()->mapToGlobal(place)) != nullptr;
}

} // namespace

void TypingAids::CharAdded(int typed) {
    const int caret = pane_.Caret();
    if (!pane_.Selection().IsEmpty() || caret == 0) return;
    pane_.StyleUpTo(caret);
    if (pane_.StyleAt(caret - 1) == OzrStyle::comment) return;
    if (IsHintOpen()) return TypedInHint(typed);
    if (typed == '(') return OpenParenthesis();
    if (IsListOpen()) return TypedInList(typed);
    if (shared_.Settings().autoIndent) IndentAfterTyping(pane_, shared_.language, typed);
    if (CompletesAfter(typed)) CompleteMember();
}

bool TypingAids::CompletesAfter(int typed) const {
    return typed == '.' && shared_.language.isScript && shared_.Settings().autoComplete;
}

void TypingAids::OpenParenthesis() {
    if (shared_.language.isScript && shared_.Settings().showCallTips) ShowParameterHint();
}

void TypingAids::TypedInHint(int typed) {
    if (typed == ')') CancelTip(); // the tip of the call around it follows, if there is one
    if (typed == '(' || typed == ')') ShowParameterHint();
    if (CompletesAfter(typed)) CompleteMember();
}

void TypingAids::TypedInList(int typed) {
    if (typed >= 0x80 ||
        shared_.language.expressionCharacters.find(static_cast<char>(typed)) != std::string::npos)
        return FollowTypedWord();
    pane_.Send(Sci::SCI_AUTOCCANCEL);
    if (typed == '.') CompleteMember();
}

std::string_view TypingAids::LineBeforeCaret() const {
    const int caret = pane_.Caret(), start = pane_.LineStart(pane_.GetCurrentLine());
    return LastBytes(pane_.Text().substr(static_cast<size_t>(start), static_cast<size_t>(caret - start)),
                     longestLine);
}

ScriptLookup TypingAids::Lookup() const {
    return {shared_.sourceFile->ClassModel(), shared_.sourceFile->GetRootObject(), std::string(pane_.Text()),
            static_cast<size_t>(pane_.Caret())};
}

void TypingAids::PrepareList() {
    pane_.Send(Sci::SCI_AUTOCSETIGNORECASE, true);
    pane_.Send(Sci::SCI_AUTOCSETCANCELATSTART, false);
    pane_.Send(Sci::SCI_AUTOCSETORDER, Sci::SC_ORDER_CUSTOM); // its own order has "_" behind the letters
    pane_.Send(Sci::SCI_AUTOCSETMAXHEIGHT, listRows);
    unsigned long kind = 0;
    for (const std::string_view name : listIcons) // the component would show a denser picture larger
        pane_.SendScintilla(Sci::SCI_REGISTERIMAGE, kind++,
                            Icon(name).pixmap(QSize(iconSize, iconSize), 1.0));
    QPixmap blank(iconSize, iconSize);
    blank.fill(Qt::transparent);
    pane_.SendScintilla(Sci::SCI_REGISTERIMAGE, kind, blank);
}

void TypingAids::OpenList(size_t typedLength, std::vector<std::string> items, Completion completion) {
    listStart_ = pane_.Caret() - static_cast<int>(typedLength);
    openedAt_ = pane_.Caret();
    completion_ = completion;
    items_ = std::move(items);
    FillList();
}

// With the first items that begin like the typed word.
void TypingAids::FillList() {
    filledAt_ = pane_.Caret();
    const std::string typed = LowerAscii(pane_.Text({listStart_, pane_.Caret()}));
    std::string list;
    size_t count = 0;
    for (const std::string& item : items_) {
        if (LowerAscii(std::string_view(item).substr(0, typed.size())) != typed) continue;
        list += ' ' + item;
        if (++count == mostItems) break;
    }
    if (!list.empty()) pane_.Send(Sci::SCI_SCROLLCARET);
    if (list.empty() || !IsOnScreen(pane_, listStart_)) return void(pane_.Send(Sci::SCI_AUTOCCANCEL));
    if (!std::exchange(isListPrepared_, true)) PrepareList();
    pane_.SendText(Sci::SCI_AUTOCSHOW, std::ssize(typed), list.c_str() + 1);
}

void TypingAids::FollowTypedWord() {
    const int caret = pane_.Caret();
    if (!IsListOpen() || caret < listStart_) return;
    if (caret < openedAt_) return (this->*completion_)(); // more words begin like the shorter one
    if (items_.size() > mostItems || caret < filledAt_) FillList();
}

void TypingAids::EndComposing() {
    if (std::exchange(resumesList_, false) && pane_.Caret() >= listStart_) FillList();
}

void TypingAids::CompleteMember() {
    const auto expression = shared_.sourceFile ? Split(ExpressionAtEnd(LineBeforeCaret())) : std::nullopt;
    if (!expression) return;
    std::vector<std::string> items;
    for (const Candidate& candidate : ::CompleteMember(Lookup(), *expression))
        items.push_back(candidate.name + '?' + std::to_string(candidate.kind));
    OpenList(expression->prefix.size(), std::move(items), &TypingAids::CompleteMember);
}

void TypingAids::CompleteWord() {
    const std::string root(WordRoot(LineBeforeCaret(), shared_.language.expressionCharacters));
    OpenList(root.size(), WordsLike(pane_.Text(), static_cast<size_t>(pane_.Caret()), root),
             &TypingAids::CompleteWord);
}

void TypingAids::ShowParameterHint() {
    const std::string before(LineBeforeCaret());
    const auto call = shared_.sourceFile ? FindOpenCall(before) : std::nullopt;
    const auto function = call ? Split(call->function) : std::nullopt;
    const std::string tip = function ? CallTipOf(Lookup(), *function) : "";
    if (tip.empty()) return;
    CancelTip();
    hint_ = tip;
    pane_.SendText(Sci::SCI_CALLTIPSHOW, pane_.Caret() - static_cast<long>(before.size() - call->start),
                   tip.c_str());
    UpdateParameterHint();
}

void TypingAids::UpdateParameterHint() {
    const auto call = IsHintOpen() ? FindOpenCall(LineBeforeCaret()) : std::nullopt;
    if (const auto range = call ? ParameterRange(hint_, call->separators) : std::nullopt)
        pane_.Send(Sci::SCI_CALLTIPSETHLT, static_cast<long>(range->first), static_cast<long>(range->second));
}

void TypingAids::OnDwellStart(int position) {
    if (!shared_.sourceFile || position < 0 || IsListOpen() || !pane_.viewport()->underMouse()) return;
    if (QApplication::activePopupWidget()) return; // it would hide the menu's first rows
    const std::string word(CutToLength(WordAt(pane_.Text(), static_cast<size_t>(position)), longestTipWord));
    if (word.empty()) return;
    std::string tip =
        shared_.context.runs ? shared_.context.runs->PausedTip(FromUtf8(word)).toStdString() : "";
    const ClassModel classes = shared_.sourceFile->ClassModel();
    if (tip.empty() && !DeclaresName(pane_.Text(), word, *classes)) tip = classes->GetWordTip(word);
    tip.erase(tip.find_last_not_of("\r\n") + 1);
    if (tip.empty()) return;
    hint_.clear();
    pane_.SendText(Sci::SCI_CALLTIPSHOW, position, tip.c_str());
}

void TypingAids::OnDwellEnd() {
    if (hint_.empty()) CancelTip();
}
