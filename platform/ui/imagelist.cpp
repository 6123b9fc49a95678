#include "platform/ui/imagelist.h"
#include "platform/ui/unbuilt.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

namespace plat {

HIMAGELIST CreateImageList(int width, int height, bool hasMask) {
    Unbuilt(__func__);
}
int AddStrip(HIMAGELIST list, HBITMAP strip, COLORREF mask) {
    Unbuilt(__func__);
}
SIZE GetCellSize(HIMAGELIST list) {
    Unbuilt(__func__);
}
void DrawCell(HIMAGELIST list, int cell, HDC dc, int x, int y) {
    Unbuilt(__func__);
}
HICON GetCellIcon(HIMAGELIST list, int cell) {
    Unbuilt(__func__);
}
void DestroyImageList(HIMAGELIST list) {
    Unbuilt(__func__);
}
void DrawIcon(HDC dc, const RECT& area, HICON icon) {
    Unbuilt(__func__);
}
void DestroyIcon(HICON icon) {
    Unbuilt(__func__);
}
HICON GetFileIcon(TextView pathOrExtension, bool large) {
    Unbuilt(__func__);
}
HICON GetFolderIcon(FolderIcon kind, bool large) {
    Unbuilt(__func__);
}
QImage LoadPicture(std::span<const std::byte> bytes) {
    Unbuilt(__func__);
}

} // namespace plat
