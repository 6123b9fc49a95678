// Lists of equal cells, and icons.
#pragma once

#include "platform/base/types.h"

class QImage;

namespace plat {

HIMAGELIST CreateImageList(int width, int height, bool hasMask); // null: a cell without size
// Cuts the strip into cells. Where it has the mask colour they are transparent, when the list has a mask.
int AddStrip(HIMAGELIST list, HBITMAP strip, COLORREF mask); // number of its first cell
// The same for the cells of a picture, row by row, and for an icon in the corner of one cell. What they leave
// free has the mask colour.
void AddPicture(HIMAGELIST list, const QImage& picture, COLORREF mask);
void AddIcon(HIMAGELIST list, HICON icon, COLORREF mask);
SIZE GetCellSize(HIMAGELIST list);
void DrawCell(HIMAGELIST list, int cell, HDC dc, int x, int y); // outside the list: nothing
HICON GetCellIcon(HIMAGELIST list, int cell);                   // outside the list: null
void DestroyImageList(HIMAGELIST list);

void DrawIcon(HDC dc, const RECT& area, HICON icon); // stretched
void DestroyIcon(HICON icon);

// Small icons are 16 pixels wide, large ones 32.
HICON GetFileIcon(TextView pathOrExtension, bool large);
enum class FolderIcon { Folder, OpenFolder, Drive, Computer, Desktop };
HICON GetFolderIcon(FolderIcon kind, bool large);

} // namespace plat
