// The names that may follow an object path.
#pragma once

#include <string>
#include <vector>

class ScriptLookup;
struct SplitExpression;

struct Candidate {
    enum Kind { Object, Property, Method, Class, Constant, Keyword };

    std::string name;
    Kind kind;
};

// Those that begin with the prefix, sorted without regard to case.
std::vector<Candidate> CompleteMember(const ScriptLookup& lookup, const SplitExpression& expression);
