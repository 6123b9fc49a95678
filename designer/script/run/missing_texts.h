// The texts that scripts name by "$$".
#pragma once

class OzrObject;

// Whether the run that has made this root has missed one; the output says which. False without a root.
bool LacksTexts(const OzrObject* root);
