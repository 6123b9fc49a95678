#include "engine/vm/machine/ozr_profiler.h"

#include "engine/text/escapes.h"

void OzrProfiler::AddSample(std::string_view name, int calls, std::chrono::nanoseconds time) {
    const std::lock_guard guard(mutex_);
    const auto [known, isNew] = positions_.try_emplace(std::string(name), entries_.size());
    if (isNew) entries_.push_back({.name = std::string(name)});
    Entry& entry = entries_[known->second];
    entry.calls += calls;
    entry.time += time;
}

void OzrProfiler::Clear() {
    const std::lock_guard guard(mutex_);
    entries_.clear();
    positions_.clear();
}

std::vector<OzrProfiler::Entry> OzrProfiler::Entries() const {
    const std::lock_guard guard(mutex_);
    return entries_;
}

std::string OzrProfiler::ProfileXml(std::string_view encoding) const {
    constexpr std::string_view end = "\r\n";
    std::string xml =
        "<?xml version=\"1.0\" encoding=\"" + std::string(encoding) + "\"?>\r\n<ozrdebug>\r\n\t<profile>\r\n";
    for (const Entry& entry : Entries()) {
        xml += "\t\t<entry name=\"" + XmlEscapeText(entry.name);
        const auto milliseconds = std::chrono::duration_cast<std::chrono::milliseconds>(entry.time).count();
        xml += "\" call_count=\"" + std::to_string(entry.calls) + "\" exec_times=\"" +
               std::to_string(milliseconds) + "\"/>";
        xml += end;
    }
    return xml + "\t</profile>\r\n</ozrdebug>\r\n";
}
