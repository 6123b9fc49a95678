#pragma once

class QObject;

// Some input methods type a word again, a moment after the program has finished it for a click elsewhere or
// for saving, and into whatever has the keyboard by then. While the owner lives, it comes once, and a cell
// that was opened by typing gets the keyboard behind the last word and not the first.
void TakeLastWordOnce(QObject& owner);
