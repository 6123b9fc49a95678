// What a form does with the keys of its controls.
#pragma once

struct KeyEventArgs;
class OzrDisplayObjectBase;

// Whether the key presses a button.
bool IsKeyOfButton(OzrDisplayObjectBase& control, const KeyEventArgs& key);
// Whether a button or a handler around the control waits for the key.
bool IsKeyUsedByForm(OzrDisplayObjectBase& control, const KeyEventArgs& key);
