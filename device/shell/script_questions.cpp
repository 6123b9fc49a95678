#include "device/shell/script_questions.h"

#include "platform/base/text/codepage.h"
#include "platform/ui/services/boxes.h"
#include "platform/ui/services/menu.h"
#include "platform/ui/window/input.h"

namespace {

using Translation = std::pair<int, plat::UINT>;

// From the three parts of a script's style.
constexpr Translation buttonSets[] = {{3, plat::MB_OKCANCEL},
                                      {18, plat::MB_RETRYCANCEL},
                                      {28, plat::MB_ABORTRETRYIGNORE},
                                      {96, plat::MB_YESNO},
                                      {98, plat::MB_YESNOCANCEL}};
constexpr Translation icons[] = {
    {0x100, plat::MB_ICONSTOP}, {0x300, plat::MB_ICONQUESTION}, {0x400, plat::MB_ICONEXCLAMATION}};
constexpr Translation defaultButtons[] = {
    {0x2000, plat::MB_DEFBUTTON2}, {0x3000, plat::MB_DEFBUTTON3}, {0x4000, plat::MB_DEFBUTTON4}};

constexpr Translation answers[] = {{plat::IDOK, ShellMessageBox::OkPressed},
                                   {plat::IDCANCEL, ShellMessageBox::CancelPressed},
                                   {plat::IDYES, ShellMessageBox::YesPressed},
                                   {plat::IDNO, ShellMessageBox::NoPressed},
                                   {plat::IDRETRY, ShellMessageBox::RetryPressed}};

plat::UINT Translate(std::span<const Translation> table, int value, plat::UINT otherwise) {
    for (const auto& [from, to] : table)
        if (from == value) return to;
    return otherwise;
}

std::vector<plat::MenuItem> MenuOf(const std::vector<ShellPopup::Item>& items) {
    std::vector<plat::MenuItem> menu;
    for (const ShellPopup::Item& item : items) {
        const bool isChecked = item.text.starts_with('*'), isGrayed = item.text.starts_with('~');
        menu.push_back({.id = item.id,
                        .text = plat::FromNarrow(item.text.substr(isChecked || isGrayed)),
                        .isChecked = isChecked,
                        .isGrayed = isGrayed,
                        .isSeparator = item.text == "-",
                        .sub = MenuOf(item.items)});
    }
    return menu;
}

} // namespace

void ShowMessageBox(ShellMessageBox& box, plat::HWND owner) {
    const plat::UINT style = Translate(buttonSets, box.style & 0xFF, plat::MB_OK) |
                             Translate(icons, box.style & 0xF00, plat::MB_ICONINFORMATION) |
                             Translate(defaultButtons, box.style & 0xF000, plat::MB_DEFBUTTON1);
    const int pressed =
        plat::MessageBox(owner, plat::FromNarrow(box.text), plat::FromNarrow(box.title), style);
    box.answer = static_cast<int>(Translate(answers, pressed, 0));
}

void RunPopupMenu(ShellPopup& menu, plat::HWND owner) {
    menu.answer = plat::TrackPopupMenu(MenuOf(menu.items), plat::GetCursorPos(), owner);
}
