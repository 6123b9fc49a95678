#include "engine/classes/strings/text_units.h"

#include "engine/text/narrow_find.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

std::u16string_view WideText::Of(const OzrData& text) {
    if (source_.IsUndefined() || !source_.SharesText(text)) {
        source_ = text;
        const std::string_view narrow = text.Text();
        wide_ = plat::FromNarrow(narrow.substr(0, narrow.find('\0')));
    }
    return wide_;
}

TextUnits::TextUnits(const OzrData& text, bool countsCharacters, WideText& wide) : narrow_(text.Text()) {
    if (text.IsAsciiText()) return;
    if (countsCharacters) {
        isWide_ = true;
        wide_ = wide.Of(text);
    } else {
        narrow_ = narrow_.substr(0, narrow_.find('\0'));
    }
}

void TextUnits::CopyPart(int start, int end, OzrData& part) const {
    const int to = std::min(end, Length());
    if (start >= to)
        part.SetString({});
    else if (isWide_)
        part.SetString(plat::ToNarrow(wide_.substr(start, to - start)));
    else
        part.SetString(narrow_.substr(start, to - start));
}

namespace {

int PositionOf(size_t found) {
    return found == std::string_view::npos ? -1 : static_cast<int>(found);
}

} // namespace

int TextUnits::FindFirst(const TextUnits& sought, int start) const {
    if (sought.Length() == 0) return -1;
    if (!isWide_) return sought.isWide_ ? -1 : PositionOf(FindInScriptText(narrow_, sought.narrow_, start));
    if (sought.isWide_) return PositionOf(wide_.find(sought.wide_, start));
    return PositionOf(wide_.find(std::u16string(sought.narrow_.begin(), sought.narrow_.end()), start));
}

int TextUnits::FindLast(const TextUnits& sought, int start) const {
    if (sought.Length() == 0) return -1;
    if (!isWide_)
        return sought.isWide_ ? -1 : PositionOf(FindLastInScriptText(narrow_, sought.narrow_, start));
    if (sought.isWide_) return PositionOf(wide_.rfind(sought.wide_, start));
    return PositionOf(wide_.rfind(std::u16string(sought.narrow_.begin(), sought.narrow_.end()), start));
}
