#include "engine/vm/context/script_lines.h"

#include "engine/lang/class_manager_host.h"
#include "engine/vm/code/compiled_script.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

// Scripts can be one endless line, so a long one gives the surroundings of the place.
std::string Shortened(std::string_view line, size_t place) {
    constexpr size_t longest = 100;
    constexpr std::string_view blanks = " \t\r", dots = "...";
    const size_t indent = std::min(line.find_first_not_of(blanks), line.size());
    line = line.substr(indent, line.find_last_not_of(blanks) + 1 - indent);
    const std::u16string text = plat::FromNarrow(line);
    if (text.size() <= longest) return std::string(line);
    const size_t before = plat::FromNarrow(line.substr(0, std::max(place, indent) - indent)).size();
    const size_t begin = std::min(std::max(before, longest / 2) - longest / 2, text.size() - longest);
    std::string shown = plat::ToNarrow(text.substr(begin, longest));
    if (begin > 0) shown.insert(0, dots);
    if (begin + longest < text.size()) shown += dots;
    return shown;
}

} // namespace

// An application comes first, and stays. Servers can make scripts under ever new addresses.
void ScriptLines::Add(const std::string& url, const std::string& bytes) {
    constexpr size_t mostThatStay = 8 << 20, most = 2 * mostThatStay;
    const std::lock_guard guard(mutex_);
    const auto [kept, isNew] = scripts_.try_emplace(url);
    bytes_ += bytes.size() - kept->second.size();
    kept->second = bytes;
    const bool isPassing = isNew ? bytes_ > mostThatStay : std::erase(passing_, url) != 0;
    if (isPassing) passing_.push_back(url);
    for (; bytes_ > most && passing_.size() > 1; passing_.pop_front()) {
        const auto oldest = scripts_.find(passing_.front());
        bytes_ -= oldest->second.size();
        scripts_.erase(oldest);
    }
}

void ScriptLines::Clear() {
    const std::lock_guard guard(mutex_);
    scripts_.clear();
    passing_.clear();
    bytes_ = 0;
}

ScriptLines::Line ScriptLines::LineAt(std::string_view text, int offset) {
    const size_t place = std::min(static_cast<size_t>(std::max(offset, 0)), text.size());
    const size_t begin = place == 0 ? 0 : text.rfind('\n', place - 1) + 1;
    const std::string_view before = text.substr(0, begin), line = text.substr(begin);
    return {1 + static_cast<int>(std::count(before.begin(), before.end(), '\n')),
            Shortened(line.substr(0, line.find('\n')), place - begin)};
}

std::optional<ScriptLines::Line> ScriptLines::Find(const SourcePosition& position) {
    const std::lock_guard guard(mutex_);
    const auto found = scripts_.find(position.url);
    if (found == scripts_.end()) return {};
    ClassManagerHost host(classes_);
    return LineAt(CompileFile(host, found->second, {}).text, position.offset);
}
