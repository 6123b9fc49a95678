// Puts a marker beside a line.
#pragma once

enum class Marker { Breakpoint, Bookmark, Position };

struct LineMark {
    // A line counts from 1. A character counts bytes of code page 932 or, when negative, UTF-16 units.
    int position = 0;
    bool byCharacter = false;
    Marker marker = Marker::Position;
    bool skipsLineEnds = false;
    bool clearsOthers = true;
    bool goesThere = true;
    bool countsUtf8 = false; // the character counts bytes of the editor's own text

    static LineMark Breakpoint(int start, bool countsUtf16) {
        return {countsUtf16 ? -start : start, true, Marker::Breakpoint, false, false, false};
    }
};
