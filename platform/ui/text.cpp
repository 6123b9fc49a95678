#include "platform/ui/text.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

HFONT CreateFontIndirect(const LOGFONT& font) {
    Unbuilt(__func__);
}
LOGFONT GetLogFont(HFONT font) {
    Unbuilt(__func__);
}
HFONT GetMessageFont() {
    Unbuilt(__func__);
}
TEXTMETRIC GetTextMetrics(HDC dc) {
    Unbuilt(__func__);
}
SIZE GetTextExtent(HDC dc, TextView text) {
    Unbuilt(__func__);
}
UINT SetTextAlign(HDC dc, UINT align) {
    Unbuilt(__func__);
}
int SetTextCharacterExtra(HDC dc, int extra) {
    Unbuilt(__func__);
}
void SetTextJustification(HDC dc, int extra, int blanks) {
    Unbuilt(__func__);
}
void TextOut(HDC dc, int x, int y, TextView text) {
    Unbuilt(__func__);
}
int DrawText(HDC dc, TextView text, RECT& area, UINT format) {
    Unbuilt(__func__);
}
void DrawDisabledText(HDC dc, TextView text, const RECT& area, UINT format) {
    Unbuilt(__func__);
}

} // namespace plat
