// The clipboard's text.
#pragma once

#include "platform/base/types.h"

#include <optional>

namespace plat {

std::optional<Text> GetClipboardText();
bool SetClipboardText(TextView text);
bool HasClipboardText();

} // namespace plat
