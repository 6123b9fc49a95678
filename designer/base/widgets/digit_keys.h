#pragma once

class QWidget;

// Keeps the input method away from a field for numbers: it gives digits in full width, and the field drops
// them without a word.
void TakeDigitsFromKeys(QWidget& field);
