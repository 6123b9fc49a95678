#include "platform/ui/accessible.h"
#include "platform/ui/boxes.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/controls.h"
#include "platform/ui/gdi.h"
#include "platform/ui/host.h"
#include "platform/ui/imagelist.h"
#include "platform/ui/ime.h"
#include "platform/ui/input.h"
#include "platform/ui/menu.h"
#include "platform/ui/scrollbar.h"
#include "platform/ui/surface.h"
#include "platform/ui/system.h"
#include "platform/ui/testinput.h"
#include "platform/ui/text.h"
#include <gtest/gtest.h>

TEST(UiHeaders, DeadHandleIsNoWindow) { EXPECT_FALSE(plat::HWND{}); }
