// To which place a key belongs: the one where its stroke began, a page, a box or a menu. All letters of a
// code go there or nowhere. It knows places only by their numbers.
#pragma once

#include "platform/ui/window/rhythm.h"

class KeyPlaces {
public:
    using Place = uint64_t; // 0: none

    struct Key {
        plat::Stroke stroke;
        plat::InputTime time;
        uint64_t code = 0;
        bool endsCode = false;
        bool leadsToLetter = false; // such as Shift, which has no place of its own

        bool IsCommand() const { return endsCode && stroke == plat::Stroke::Key; } // a person's
    };

    // As it comes. False: it is dropped, and so is what follows closely.
    bool Admits(Key key);
    void Refuse(const Key& key) {
        pause_ = plat::AwaitedPause(key.time); // also a number's rest, whose Enter would answer
        cutCode_ = key.code;
    }
    bool IsDropping() const { return !pause_.IsOver(); }
    // Whoever types words into a box that has come unasked has not read it yet. False: it answers only alone.
    bool MayAnswerByText();

    // When its turn has come. False: the code began in a window that has closed.
    bool MayEnter(const Key& key, Place window) const { return key.code != code_ || window == codeWindow_; }
    bool HasBegun(uint64_t code) const { return code == code_; } // to enter
    void Enter(const Key& key, Place window, Place page);
    void EnterBox(const Key& key, Place box);
    bool HasLastKey(Place box) const { return box == box_; }
    void OnLetterAnswers();               // a box: nothing has followed it in time
    void LeaveBox() { box_ = code_ = 0; } // the code goes elsewhere after all
    void StayInBox(Place box) { box_ = box; }
    Place HeldKeyPage() const { return heldPage_; } // where the key went down that may still be held

    // A box, a menu or a dialog opens or closes, and what the last place knew ends. Neither the rest of a
    // code nor a held key is for the new one; nor are the words and taps of somebody who goes on working when
    // that has come unasked.
    enum class Opening {
        Called, // a dialog, by the user's own key or tap: he may type on at once
        Asked,
        Unawares, // asked for, but the user has gone on typing: as if unasked, unless a reader types
        Unasked
    };
    void OnOpened(Opening how, plat::InputTime now);
    // What has opened goes on with what is being typed.
    void OnHandedOver() { pause_ = {}, cutCode_ = 0, opening_ = Opening::Asked; }
    uint64_t Openings() const { return openings_; } // so far
    void OnSeen(plat::InputTime now);               // a box or menu: a busy machine shows it late
    void OnClosed(bool isUnasked, plat::InputTime now);
    void OnReplaced(plat::InputTime now); // all of them, by another application's
    void OnTakenAway();                   // a field goes unasked
    // The desktop has given another window the keyboard. Keys that came meanwhile are lost.
    void OnKeyboardGiven(plat::InputTime now) { pause_.GoOn(now); }

    // A tap answers only what the person can have seen. One in the place of the last may be the second of a
    // double tap: it must not answer what the first has opened, or press what it has laid bare.
    struct Tap {
        Place window;
        bool isInBox, isDouble, isAgain; // again: in the place of the last one, or nearly
        plat::InputTime time;
    };
    bool AdmitsTap(const Tap& tap);

private:
    bool IsTyping(plat::InputTime now) const {
        return now.MillisecondsAfter(last_.time) <= plat::gapInTyping;
    }
    // That people need of what has opened, in milliseconds.
    int Notice() const { return opening_ <= Opening::Asked ? 0 : plat::gapInTyping; }
    void CutStroke(int gap);

    plat::AwaitedPause pause_;
    Key last_{};            // that has come
    int64_t changedAt_ = 0; // milliseconds: something has opened or closed
    uint64_t code_ = 0, openings_ = 0;
    uint64_t cutCode_ = 0; // has lost letters: its rest may come long after the pause
    Place codeWindow_ = 0, heldPage_ = 0;
    Place box_ = 0; // that has got the last key; 0: it went to a form
    Place tapped_ = 0;
    Opening opening_ = Opening::Asked; // of what has opened last
};
