#include "engine/flexview/items/ozr_flex_text_box.h"

#include "engine/controls/entry/composed_text.h"
#include "engine/flexview/editors/flex_text_editor.h"
#include "engine/flexview/view/ozr_flex_view.h"
#include "platform/ui/services/ime.h"
#include "platform/ui/window/input.h"

#include <algorithm>

namespace {

constexpr int editKey = plat::VK_F1 + 1;

bool IsCharacterKey(int key) {
    constexpr std::pair<int, int> runs[] = {{32, 32}, {48, 90}, {96, 111}, {186, 228}, {230, 245}};
    return std::ranges::any_of(runs,
                               [key](const auto& run) { return key >= run.first && key <= run.second; });
}

} // namespace

void OzrFlexTextBox::ApplyProperties() {
    rules_ = {.imeMode = IntegerOf(FlexId::ImeMode),
              .inputMode = std::max(IntegerOf(FlexId::InputMode), 0),
              .maxLength = IntegerOf(DisplayId::MaxLength),
              .movesOn = IntegerOf(FlexId::AutoCursorMove) != 0};
    OzrFlexData::ApplyProperties();
}

void OzrFlexTextBox::DrawCell(const FlexDrawInfo& info) const {
    info.canvas.Fill(info.cellRect, info.Background(FlexColor::white));
    info.canvas.Text(ShownText(info), ContentRect(info),
                     TextFormat(Align::Near, Align::Near) | plat::DT_NOPREFIX, info.OwnTextColor());
    DrawInnerBorder(info);
    DrawFocus(info);
}

plat::HWND OzrFlexTextBox::OpenEditor(const FlexCellTarget& target, Start start) {
    if (!target.Cell().prop.isEditable) return {};
    target.view->ShowCursorCell(target);
    return target.view->Editing().Open(
        std::make_shared<FlexTextEditor>(target, rules_, start == Start::WithValue));
}

bool OzrFlexTextBox::OnLButtonDblClk(const FlexCellTarget& target) {
    OpenEditor(target, Start::WithValue);
    return true;
}

bool OzrFlexTextBox::OnKeyDown(const FlexCellTarget& target, const KeyEventArgs& key) {
    if (!target.Cell().prop.isEditable) return false;
    if (key.virtualKey == plat::VK_PROCESSKEY) return static_cast<bool>(OpenEditor(target, Start::Empty));
    if (IsPlainKey(key, editKey)) return static_cast<bool>(OpenEditor(target, Start::WithValue));
    if (IsPlainKey(key, plat::VK_DELETE)) {
        OzrData empty = target.Cell().prop.value;
        empty.ResetToTypeDefault();
        target.view->EnterValue(target, empty, FlexEvent::TextChanged);
        return true;
    }
    return IsCharacterKey(key.virtualKey) && key.ctrl == key.alt; // its character follows; both make AltGr
}

bool OzrFlexTextBox::OnCtrlKey(const FlexCellTarget& target, const KeyEventArgs& key) {
    const int letter = key.ctrl ? key.virtualKey : 0;
    if (letter != 'C' && letter != 'V' && letter != 'X') return false;
    const plat::HWND editor = OpenEditor(target, letter == 'V' ? Start::Empty : Start::WithValue);
    if (editor)
        plat::SendMessage(editor, letter == 'V'   ? plat::WM_PASTE
                                  : letter == 'C' ? plat::WM_COPY
                                                  : plat::WM_CUT);
    return static_cast<bool>(editor);
}

bool OzrFlexTextBox::OnChar(const FlexCellTarget& target, char16_t character, plat::LPARAM keyData) {
    constexpr char16_t rubOut = 127;
    if (character < u' ' || character == rubOut) return false;
    plat::HWND editor = target.view->Editing().Window(); // one key can give several characters
    if (!editor) editor = OpenEditor(target, Start::Empty);
    if (editor) plat::SendMessage(editor, plat::WM_CHAR, character, keyData);
    return static_cast<bool>(editor);
}

bool OzrFlexTextBox::TakesInputMethod(const FlexCellProp& prop) const {
    const int mode = ImeModeFor(rules_.imeMode, prop.value.Type(), rules_.inputMode);
    return prop.isEditable && !(mode & plat::IME_CLOSE);
}
