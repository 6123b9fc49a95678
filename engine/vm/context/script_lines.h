// Remembers the texts of the running scripts, so that an error can show the line at which it arose.
#pragma once

#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

class OzrClassManager;
struct SourcePosition;

class ScriptLines {
public:
    struct Line {
        int number;
        std::string text; // without the blanks around it
    };

    explicit ScriptLines(const OzrClassManager& classes) : classes_(classes) {}

    void Add(const std::string& url, const std::string& bytes); // from any thread
    void Clear();
    std::optional<Line> Find(const SourcePosition& position); // none: the text is not known
    static Line LineAt(std::string_view text, int offset);    // of a text as the compiler has read it

private:
    const OzrClassManager& classes_;
    std::mutex mutex_;
    std::map<std::string, std::string> scripts_; // as they were received, by their URLs
    size_t bytes_ = 0;                           // of all texts
    std::deque<std::string> passing_;            // URLs whose texts give way to later ones, the oldest first
};
