// One file whose text is sought: it reads every encoding that the editor does, and answers in UTF-8.
#pragma once

#include "engine/search/text_search.h"

#include <string>
#include <vector>

class CGrepDocument {
public:
    // False when the file cannot be read.
    bool LoadFile(const std::string& path);

    std::optional<Match> FindText(const TextSearch& search, size_t start);

    // Where to go on behind a match; an empty one moves by one character.
    size_t After(const Match& match) const;

    // Lines count from 0 and end at CR LF, CR or LF.
    size_t LineFromPosition(size_t position);

    // The line up to a zero byte, cut to a number of bytes of the file.
    std::string_view GetLineText(size_t line, size_t limit);

private:
    void Decode();
    void IndexLines();

    std::string buffer_;  // kept for the next file, and longer than this one
    std::string decoded_; // of a file that is not in UTF-8
    std::string_view text_;
    bool isDecoded_ = false, isNarrow_ = false;
    std::vector<size_t> lines_; // where they begin; made when a line is first asked for
};
