// An input method composes for whatever has the focus when a key reaches it. So each key waits in the queue
// before that, and goes through the input method when its turn has come.
#pragma once

#include "platform/ui/window/input_queue.h"

namespace plat {

void PutQueueBeforeInputMethod(); // once; where there is one

// What comes behind the input method, or without one. Of a key that has waited, it has the place and the
// time.
Input TakeKey(const QKeyEvent& event);
Input TakeWord(const QInputMethodEvent& event);

void SendThroughInputMethod(const WindowWidget& host, const Input& key);
const Input* KeyInInputMethod(); // on its way; null: none

} // namespace plat
