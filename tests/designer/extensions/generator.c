/* A document generator that notes its calls in the file "calls" of the output folder. */
#include "yoxdesigner_extension.h"

#include <stdio.h>
#include <string.h>

static bool Note(const char* folder, const char* what, const char* subject) {
    char path[YDEX_PATH_SIZE];
    snprintf(path, sizeof path, "%scalls", folder);
    FILE* file = fopen(path, "a");
    if (!file) return false;
    fprintf(file, "%s %s\n", what, subject);
    return fclose(file) == 0;
}

static bool Start(const YDEX_PROJECT_INFO* project, const char* folder, const char* format) {
    return Note(folder, project->name, format);
}

static bool End(const char* folder, const char* format) {
    return Note(folder, "end", format);
}

static bool Generate(const YDEX_PROJECT_INFO* project, const char* kind, const char* path, const char* image,
                     const char* outputPath, const char* modelXml, const char* format) {
    (void)image;
    FILE* page = fopen(outputPath, "w");
    if (!page) return false;
    fclose(page);
    return strchr(modelXml, '<') && strstr(outputPath, format) && Note(project->outputFolder, kind, path);
}

static bool Comment(const YDEX_PROJECT_INFO* project, const char* kind, const char* path, const char* request,
                    char* comment) {
    (void)path;
    (void)request;
    return snprintf(comment, YDEX_COMMENT_SIZE, "/** 説明: %s of %s */", kind, project->name) > 0;
}

YDEX_EXPORT void GetExtensionInfo(YDEX_INFO* info) {
    info->type = YDEX_TYPE_DOCUMENT_GENERATOR;
    strcpy(info->name, "Sample generator");
}

YDEX_EXPORT void GetDocGenInfo(YDEX_DOCGEN_INFO* info) {
    info->description = "Lists the scripts";
    strcpy(info->formats, "html,,txt");
    info->generate = Generate;
    info->start = Start;
    info->end = End;
    info->comment = Comment;
}
