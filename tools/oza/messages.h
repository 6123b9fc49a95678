// The texts that the archiver prints, in the user's language.
#pragma once

#include <string_view>

enum class Message {
    Usage = 1024,
    Options,
    Example,
    Exporting,
    Archiving,
    Success,
    CannotOpenOutput,
    ArchivingFailed,
    Compressing,
    Done,
    Error,
    CannotCreateFolder,
    CannotOpenFile,
    FileSkipped,
    FileTooLarge,
    CommentRemoved,
    Copying,
    OutputInsideTarget,
    FileOutside,
    FilesDifferInCase,
    FileIsThereTwice,
    Banner,
};

std::string_view Text(Message message);

// A line of its own; "%s" becomes the path.
void Print(Message message, std::string_view path = {});
