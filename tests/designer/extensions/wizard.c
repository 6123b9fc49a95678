/* A project wizard. The tests also build it with other types and versions, which the designer must refuse. */
#include "yoxdesigner_extension.h"

#include <stdio.h>
#include <string.h>

#ifndef TYPE
#define TYPE YDEX_TYPE_PROJECT_WIZARD
#endif
#ifndef VERSION
#define VERSION "04.01.00.00"
#endif

static bool Create(const char* baseFolder, char* projectFile) {
    snprintf(projectFile, YDEX_PATH_SIZE, "%s/Made.ypm", baseFolder);
    FILE* file = fopen(projectFile, "w");
    if (!file) return false;
    fputs("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n", file);
    fputs("<YoxDesigner fileversion=\"04.05.00\"><project name=\"Made\"><files/></project></YoxDesigner>",
          file);
    return fclose(file) == 0;
}

YDEX_EXPORT void GetExtensionInfo(YDEX_INFO* info) {
    info->type = TYPE;
    strcpy(info->name, "Sample wizard");
    strcpy(info->requiredVersion, VERSION);
}

YDEX_EXPORT void GetProzWizInfo(YDEX_PROJWIZ_INFO* info) {
    info->name = "Sample";
    info->description = "Makes a project named Made.";
    info->create = Create;
}

/* For the build that calls itself an editor: the record lacks its window. */
YDEX_EXPORT void GetEditorInfo(YDEX_EDITOR_INFO* info) {
    strcpy(info->fileExtensions, "txt");
}
