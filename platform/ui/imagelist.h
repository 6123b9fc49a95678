// Image lists, icons and pictures from memory.
#pragma once

#include "platform/base/types.h"

#include <QImage>
#include <span>

namespace plat {

HIMAGELIST CreateImageList(int width, int height, bool hasMask);
int AddStrip(HIMAGELIST list, HBITMAP strip, COLORREF mask); // number of its first cell
SIZE GetCellSize(HIMAGELIST list);
void DrawCell(HIMAGELIST list, int cell, HDC dc, int x, int y); // outside the list: nothing
HICON GetCellIcon(HIMAGELIST list, int cell);
void DestroyImageList(HIMAGELIST list);

void DrawIcon(HDC dc, const RECT& area, HICON icon); // stretched
void DestroyIcon(HICON icon);
HICON GetFileIcon(TextView pathOrExtension, bool large);
enum class FolderIcon { Folder, OpenFolder, Drive, Computer, Desktop };
HICON GetFolderIcon(FolderIcon kind, bool large);

QImage LoadPicture(std::span<const std::byte> bytes); // null picture: not readable, or too large

} // namespace plat
