#include "engine/net/http/typed_sign_in.h"

#include "engine/text/text_encoding.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/twin_characters.h"

#include <algorithm>

namespace {

// Input methods may give the twin of what the code page has, and Japanese keyboards the yen sign for its
// backslash. But signs such as the pound's are typed by people who know no code page 932.
bool IsHeld(char16_t unit) {
    constexpr char16_t lastWestern = 0xFF, yen = 0xA5;
    const char16_t kept = plat::FromNarrow(plat::ToNarrow({&unit, 1}))[0];
    return kept == unit || unit == yen || (unit > lastWestern && kept == plat::TwinOf(unit));
}

} // namespace

HttpSignIn TypedSignIn(std::u16string_view userName, std::u16string_view password) {
    const bool isHeld = std::ranges::all_of(userName, IsHeld) && std::ranges::all_of(password, IsHeld);
    const auto convert = isHeld ? plat::ToNarrow : plat::Utf8FromWide;
    return {convert(userName), convert(password)};
}

std::u16string ShownUserName(std::string_view sent) {
    return IsUtf8Text(sent) ? plat::WideFromUtf8(sent) : plat::FromNarrow(sent);
}
