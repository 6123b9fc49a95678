// The names of one compilation, without regard to letter case: the symbols that its code refers to by number,
// and the local variables in sight.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

class OzrNameTable {
public:
    struct Variable {
        std::string name;
        int32_t slot;
        int32_t declaredAt; // source offset
    };

    int InternSymbol(std::string_view name);
    const std::vector<std::string>& Symbols() const { return symbols_; }

    void AddVariable(std::string_view name, int32_t slot, int32_t declaredAt);
    std::optional<int32_t> FindVariable(std::string_view name) const; // its slot; the innermost one counts
    size_t VariableCount() const { return variables_.size(); }
    const Variable& LastVariable() const { return variables_.back().variable; }
    void DropLastVariable();

    // A function does not see the variables around it. Gives the former start back, for HideBefore at its
    // end.
    size_t HideBefore(size_t firstVariable) { return std::exchange(firstVisible_, firstVariable); }

private:
    static constexpr int none = -1;
    struct Entry {
        int symbol = none;
        int variable = none; // the innermost one of this name
    };
    struct StackedVariable {
        Variable variable;
        Entry* entry;
        int hidden; // the variable of the same name that this one hides
    };

    Entry& EntryOf(std::string_view name);

    std::unordered_map<std::string, Entry> entries_; // by name in lower case
    std::vector<std::string> symbols_;
    std::vector<StackedVariable> variables_;
    size_t firstVisible_ = 0;
};
