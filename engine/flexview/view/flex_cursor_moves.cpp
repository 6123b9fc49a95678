#include "engine/flexview/view/flex_cursor_moves.h"

#include "engine/flexview/view/flex_layout.h"

#include <algorithm>
#include <utility>

namespace {

bool TakesInput(const NodeRef<OzrFlexData>& column) {
    return column->IsShown() && column->IsInputCell();
}

} // namespace

FlexCursorMoves::FlexCursorMoves(const FlexLines& lines, const FlexLayout& layout, int cursorMove)
    : lines_(lines),
      layout_(layout),
      skipsLabels_(cursorMove & CursorMove::InputItem && std::ranges::any_of(layout.data, TakesInput)),
      feedsLines_(cursorMove & CursorMove::LineFeed) {}

FlexSpot FlexCursorMoves::AcrossLines(FlexSpot from, Direction direction) const {
    if (!from.Exists()) return from;
    int index = lines_.FirstFrom(from.line);
    if (direction == Back || lines_.Shows(from.line)) index += direction;
    if (index >= 0 && index < lines_.Count()) from.line = lines_.At(index);
    return from;
}

FlexSpot FlexCursorMoves::AcrossRows(FlexSpot from, Direction direction) const {
    FlexSpot last = from, next = AcrossLines(from, direction);
    while (next != last && !next.line.IsData()) last = std::exchange(next, AcrossLines(next, direction));
    return next.line.IsData() ? next : AcrossLines(from, direction); // where nothing is overwritten
}

int FlexCursorMoves::NextColumn(int from, Direction direction) const {
    for (int column = from + direction; column >= 0 && column < std::ssize(layout_.data); column += direction)
        if (skipsLabels_ ? TakesInput(layout_.data[column]) : layout_.data[column]->IsShown()) return column;
    return -1;
}

FlexSpot FlexCursorMoves::AcrossColumns(FlexSpot from, Direction direction) const {
    if (!from.IsOnData()) return from;
    if (const int column = NextColumn(from.column, direction); column >= 0) return {from.line, column};
    const FlexSpot fed = feedsLines_ ? AcrossRows(from, direction) : from;
    const int first = NextColumn(direction == On ? -1 : static_cast<int>(layout_.data.size()), direction);
    return fed == from || first < 0 ? from : FlexSpot{fed.line, first};
}
