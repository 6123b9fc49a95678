// Lists of equal cells, and icons.
#pragma once

#include "platform/base/types.h"

class QImage;

namespace plat {

HIMAGELIST CreateImageList(int width, int height, bool hasMask); // null: a cell without size
// Cuts the picture into cells, row by row; an icon stands in the corner of one cell. What they leave free has
// the mask colour, and in a list that has a mask this colour is transparent.
void AddPicture(HIMAGELIST list, const QImage& picture, COLORREF mask);
void AddIcon(HIMAGELIST list, HICON icon, COLORREF mask);
SIZE GetCellSize(HIMAGELIST list);
HICON GetCellIcon(HIMAGELIST list, int cell); // outside the list: null
void DestroyImageList(HIMAGELIST list);

void DrawIcon(HDC dc, const RECT& area, HICON icon); // stretched
void DestroyIcon(HICON icon);

// Small icons are 16 pixels wide, large ones 32.
HICON GetFileIcon(TextView pathOrExtension, bool large);

} // namespace plat
