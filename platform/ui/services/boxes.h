// Message boxes and file questions.
#pragma once

#include "platform/base/types.h"

#include <utility>
#include <vector>

class QFileDialog;

namespace plat {

enum : UINT { // style: one of each line
    MB_OK = 0,
    MB_OKCANCEL = 1,
    MB_ABORTRETRYIGNORE = 2,
    MB_YESNOCANCEL = 3,
    MB_YESNO = 4,
    MB_RETRYCANCEL = 5,

    MB_ICONSTOP = 0x10,
    MB_ICONQUESTION = 0x20,
    MB_ICONEXCLAMATION = 0x30,
    MB_ICONINFORMATION = 0x40,

    MB_DEFBUTTON1 = 0,
    MB_DEFBUTTON2 = 0x100,
    MB_DEFBUTTON3 = 0x200,
    MB_DEFBUTTON4 = 0x300,

    MB_GUARDED = 0x1000, // a GuardedQuestion
};
enum : int { IDOK = 1, IDCANCEL = 2, IDABORT = 3, IDRETRY = 4, IDIGNORE = 5, IDYES = 6, IDNO = 7 };
int MessageBox(HWND owner, TextView text, TextView caption, UINT style); // any thread

struct FileQuestion {
    bool save = false; // asks before it overwrites; opening wants a file that exists
    Text asker;        // a stranger, whom the dialog names: it is a GuardedQuestion then
    Text title, defaultExtension, fileName;
    std::vector<std::pair<Text, Text>> filters; // name, patterns with ";" between them
};
bool AskFile(HWND owner, FileQuestion& question); // the answer stands in fileName

// Where the desktop has no dialog of its own, Qt's cuts its columns short, and takes scripts for C sources.
void TidyUp(QFileDialog& dialog);

// Before the dialog accepts a name for saving. Qt takes the ".0" of "card-2.0" for an ending.
void AddMissingEnding(QFileDialog& dialog);

} // namespace plat
