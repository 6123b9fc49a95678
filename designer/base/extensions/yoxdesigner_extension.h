/* What a library in the folder "extension" beside yoxdesigner exports, and the messages of an editor.
 * This header stands alone, for C and C++. All texts are UTF-8 and end with a zero. The designer hands in
 * zeroed records; what their pointers point to must last as long as the library is loaded. */
#ifndef YOXDESIGNER_EXTENSION_H
#define YOXDESIGNER_EXTENSION_H

#include <stdbool.h>
#include <stddef.h>
#include <stdint.h>

#ifdef __cplusplus
#define YDEX_EXPORT extern "C" __attribute__((visibility("default")))
#else
#define YDEX_EXPORT __attribute__((visibility("default")))
#endif

enum { YDEX_TYPE_PROJECT_WIZARD = 1, YDEX_TYPE_EDITOR = 2, YDEX_TYPE_DOCUMENT_GENERATOR = 3 };

/* YDEX_EXPORT void GetExtensionInfo(YDEX_INFO*); every extension has it. */
typedef struct YDEX_INFO {
    int32_t type;
    char name[41];
    char requiredVersion[14]; /* the lowest designer that will do: "04.01.00.00" */
} YDEX_INFO;

typedef struct YDEX_PROJECT_INFO {
    char name[1024];
    char folder[4096];
    char path[4096]; /* of the project file */
    char serverUrl[1024];
    char previewUrl[1024];
    bool isChangedOutside;
    bool isStartupProject;
    char startupScript[256];
    char company[256];
    char copyright[256];
    char version[32];
    char scriptVersion[32];
    char description[1024];
    char comment[1024];
    /* Only while documents are generated: */
    bool regeneratesImages;
    const char* outputFolder; /* with a "/" at its end */
    const char* format;
    const char* onlyFile; /* null: the whole project */
} YDEX_PROJECT_INFO;

/* ---- Project wizards: YDEX_EXPORT void GetProzWizInfo(YDEX_PROJWIZ_INFO*); ---- */

enum { YDEX_PATH_SIZE = 4096 };

typedef struct YDEX_PROJWIZ_INFO {
    const char* name;
    const char* icon; /* the text of an SVG picture, or null */
    const char* description;
    /* Makes a project, and writes the path of its file into a buffer of YDEX_PATH_SIZE bytes. */
    bool (*create)(const char* baseFolder, char* projectFile);
} YDEX_PROJWIZ_INFO;

/* ---- Editors: YDEX_EXPORT void GetEditorInfo(YDEX_EDITOR_INFO*); ---- */

/* Menus and tool bars are arrays of these; one with the id 0 and no text ends them. */
typedef struct YDEX_COMMAND {
    uint32_t id;          /* 0 with the text "-" is a separator */
    const char* text;     /* "&" marks the mnemonic */
    const char* icon;     /* SVG, or null */
    const char* shortcut; /* "Ctrl+R", or null */
    uint32_t state;       /* YDEX_STATE bits; only YDEX_TRACK_MENU reads them */
    const struct YDEX_COMMAND* submenu;
} YDEX_COMMAND;

enum {
    YDEX_STATE_DISABLE = 1,
    YDEX_STATE_ENABLE = 2,
    YDEX_STATE_UNCHECK = 4,
    YDEX_STATE_CHECK = 8,
    YDEX_STATE_INDETERMINATE = 16
};

/* The designer's own commands, which an editor may take as well. */
enum {
    YDEX_ID_PRINT = 57607,
    YDEX_ID_PRINT_PREVIEW = 57609,
    YDEX_ID_DELETE = 57632,
    YDEX_ID_COPY = 57634,
    YDEX_ID_CUT = 57635,
    YDEX_ID_FIND = 57636,
    YDEX_ID_PASTE = 57637,
    YDEX_ID_REPLACE = 57641,
    YDEX_ID_SELECT_ALL = 57642,
    YDEX_ID_UNDO = 57643,
    YDEX_ID_REDO = 57644
};

/* Both directions have one such function. The window is the editor's QWidget. */
typedef intptr_t (*YDEX_MESSAGE_FUNCTION)(void* window, uint32_t message, uintptr_t wParam, intptr_t lParam);

typedef struct YDEX_EDITOR_INFO {
    char fileExtensions[256]; /* "csv,tsv"; not empty */
    /* Makes a QWidget below the parent QWidget, which destroys it. Messages to the designer go through send.
     */
    void* (*createWindow)(void* parent, YDEX_MESSAGE_FUNCTION send);
    YDEX_MESSAGE_FUNCTION receive;
    const char* toolBarTitle; /* or null */
    const char* menuTitle;
    const YDEX_COMMAND* menu;    /* or null */
    const YDEX_COMMAND* toolBar; /* or null */
    const char* title;           /* of a new file of this kind; null: the extension's name */
    const char* description;
    const char* icon;    /* SVG, or null */
    int32_t contentKind; /* 0: text; 1: data, saved only while YDEX_SET_MODIFIED says 1 */
} YDEX_EDITOR_INFO;

typedef struct YDEX_POINT {
    int32_t x, y; /* on the screen */
} YDEX_POINT;

typedef struct YDEX_PRINT_RANGE {
    void* printer;                    /* QPrinter */
    void* painter;                    /* QPainter */
    int32_t left, top, right, bottom; /* of the page, in the painter's units */
    intptr_t start;
} YDEX_PRINT_RANGE;

enum {                              /* to the editor: wParam, lParam -> result */
       YDEX_SET_CONTENT = 0x7000,   /* size, bytes */
       YDEX_GET_CONTENT = 0x7002,   /* 0, 0 -> size; then size, buffer */
       YDEX_GET_SELECTION = 0x7003, /* 1024, buffer -> not 0 when it was filled */
       YDEX_SET_SAVE_POINT = 0x7004,
       YDEX_EMPTY_UNDO = 0x7005,
       YDEX_PREPARE_PRINTING =
           0x7008, /* 0, QPrinter -> not 0 when the editor has set the printer up itself */
       YDEX_PRINTING_PREPARED = 0x7009, /* 0, QPrinter */
       YDEX_PRINT_PAGE = 0x700A,        /* 0, YDEX_PRINT_RANGE -> where the next page starts */
       YDEX_GET_PRINT_LENGTH = 0x700B,  /* -> where printing ends */
       YDEX_PRE_TRANSLATE = 0x700C,  /* 0, QKeyEvent -> not 0 keeps the key from the designer's shortcuts */
       YDEX_COMMAND_STATE = 0x7010,  /* id -> YDEX_STATE bits; 0: not the editor's command */
       YDEX_EXECUTE_COMMAND = 0x7011 /* id -> not 0 when it was done */
};

enum {                             /* to the designer */
       YDEX_SET_MODIFIED = 0x7020, /* 0 or 1 */
       YDEX_SET_STATUS = 0x7021,   /* 0, char[3][256] */
       YDEX_MAY_CHANGE = 0x7022,   /* -> 0 yes, 1 no */
       YDEX_OPEN_FILE = 0x7023,    /* 0, path -> not 0 when it opened */
       YDEX_GET_PATH = 0x7024,     /* size, buffer -> 1 when the document has a path */
       YDEX_GET_PROJECT = 0x7025,  /* 0, YDEX_PROJECT_INFO -> 0 when it belongs to no project */
       YDEX_SHOW_MENU = 0x7026,    /* YDEX_COMMAND array, YDEX_POINT; the choice arrives as a command */
       YDEX_TRACK_MENU = 0x7027,   /* the same -> the chosen id, or 0 */
       YDEX_RENEW_PREVIEW = 0x7028 /* 0, the URL of a form */
};

/* ---- Document generators: YDEX_EXPORT void GetDocGenInfo(YDEX_DOCGEN_INFO*); ---- */

enum { YDEX_COMMENT_SIZE = 4096 };

typedef struct YDEX_DOCGEN_INFO {
    const char* description; /* not null */
    char formats[260];       /* "html,txt"; not empty */
    /* For each script. The kind is "ozrfile", "form", "dialog" or "package"; the image may be null. */
    bool (*generate)(const YDEX_PROJECT_INFO* project, const char* kind, const char* relativePath,
                     const char* previewImage, const char* outputPath, const char* modelXml,
                     const char* format);
    /* These may be null. */
    bool (*start)(const YDEX_PROJECT_INFO* project, const char* outputFolder, const char* format);
    bool (*end)(const char* outputFolder, const char* format);
    /* Writes a comment for the definition that the request describes into YDEX_COMMENT_SIZE bytes. */
    bool (*comment)(const YDEX_PROJECT_INFO* project, const char* kind, const char* path, const char* request,
                    char* comment);
} YDEX_DOCGEN_INFO;

#endif
