// The pattern of a MaskEdit, such as "000-0000": what each position takes, and what keys do to a text that
// follows it. Every character has one position.
#pragma once

#include "engine/controls/entry/edit_state.h"

#include <vector>

class InputMask {
public:
    InputMask() = default;
    explicit InputMask(plat::TextView pattern);

    bool IsEmpty() const { return positions_.empty(); }
    bool TakesOnlyKeys() const; // digits, letters and signs; nothing that has to be composed

    // Without a pattern the first two leave the text as it is, and every text is complete.
    plat::Text ApplyMask(plat::TextView value) const; // puts literals and placeholders in
    plat::Text StripMask(plat::TextView shown) const; // takes the literals out
    bool IsComplete(plat::TextView shown) const;
    char16_t AcceptChar(int position, char16_t character) const; // as it is stored; 0: refused

    bool Type(EditState& state, char16_t character) const; // true: it has filled the last position
    void Paste(EditState& state, plat::TextView text, int classes) const;

    void Backspace(EditState& state) const;
    void ClearSelection(EditState& state) const;
    void Home(EditState& state) const { SelectFrom(state, 0); }
    void End(EditState& state) const { state.start = state.end = Count(); }
    void LeaveEnd(EditState& state) const; // for the first position that is empty, or the last one
    void Left(EditState& state) const { SelectFrom(state, FindInputBefore(state.start)); }
    void Right(EditState& state) const;

private:
    struct Position {
        int accepts = 0; // 0: a literal
        char16_t literal = 0;
    };

    int Count() const { return static_cast<int>(positions_.size()); }
    bool IsInput(int position) const { return positions_[position].accepts != 0; }
    int FindInputAtOrAfter(int position) const; // the end when there is none
    int FindInputBefore(int position) const;    // the first when there is none
    void SelectFrom(EditState& state, int position) const;
    void ClearRange(plat::Text& shown, int from, int to) const;

    std::vector<Position> positions_;
    char16_t placeholder_ = u'_';
};
