#include "engine/lang/ozr_name_table.h"

#include "engine/text/ignore_case.h"

OzrNameTable::Entry& OzrNameTable::EntryOf(std::string_view name) {
    return entries_[LowerCase(std::string(name))];
}

int OzrNameTable::InternSymbol(std::string_view name) {
    Entry& entry = EntryOf(name);
    if (entry.symbol == none) {
        entry.symbol = static_cast<int>(symbols_.size());
        symbols_.emplace_back(name);
    }
    return entry.symbol;
}

void OzrNameTable::AddVariable(std::string_view name, int32_t slot, int32_t declaredAt) {
    Entry& entry = EntryOf(name);
    const int hidden = std::exchange(entry.variable, static_cast<int>(variables_.size()));
    variables_.push_back({{std::string(name), slot, declaredAt}, &entry, hidden});
}

std::optional<int32_t> OzrNameTable::FindVariable(std::string_view name) const {
    if (variables_.size() == firstVisible_) return std::nullopt;
    const auto found = entries_.find(LowerCase(std::string(name)));
    if (found == entries_.end() || found->second.variable < static_cast<int>(firstVisible_))
        return std::nullopt;
    return variables_[static_cast<size_t>(found->second.variable)].variable.slot;
}

void OzrNameTable::DropLastVariable() {
    variables_.back().entry->variable = variables_.back().hidden;
    variables_.pop_back();
}
