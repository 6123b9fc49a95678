#include "device/program/script_lines.h"

#include "engine/lang/class_manager_host.h"
#include "engine/vm/code/compiled_script.h"
#include "platform/base/text/codepage.h"

#include <algorithm>

namespace {

// Scripts can be one endless line.
std::string Shortened(std::string_view line) {
    constexpr size_t longest = 100;
    constexpr std::string_view blanks = " \t\r";
    line.remove_prefix(std::min(line.find_first_not_of(blanks), line.size()));
    line = line.substr(0, line.find_last_not_of(blanks) + 1);
    const std::u16string text = plat::FromNarrow(line);
    return text.size() <= longest ? std::string(line) : plat::ToNarrow(text.substr(0, longest)) + "...";
}

} // namespace

void ScriptLines::Add(const std::string& url, const std::string& bytes) {
    const std::lock_guard guard(mutex_);
    scripts_[url] = bytes;
}

void ScriptLines::Clear() {
    const std::lock_guard guard(mutex_);
    scripts_.clear();
}

// Positions count the text as the compiler has read it.
std::optional<ScriptLines::Line> ScriptLines::Find(const SourcePosition& position) {
    const std::lock_guard guard(mutex_);
    const auto found = scripts_.find(position.url);
    if (found == scripts_.end()) return {};
    ClassManagerHost host(classes_);
    const std::string text = CompileFile(host, found->second, {}).text;
    const size_t place = std::min(static_cast<size_t>(std::max(position.offset, 0)), text.size());
    const size_t begin = place == 0 ? 0 : text.rfind('\n', place - 1) + 1;
    const auto number = 1 + std::count(text.begin(), text.begin() + static_cast<std::ptrdiff_t>(begin), '\n');
    return Line{static_cast<int>(number),
                Shortened(std::string_view(text).substr(begin, text.find('\n', begin) - begin))};
}
