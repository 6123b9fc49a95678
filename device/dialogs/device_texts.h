// What the runtime itself says, in the user's language.
#pragma once

#include "engine/core/object/context_services.h"

#include <QString>

class OzrLangContext;

// The numbers of "device_msg.xml".
enum class Say {
    Ok = 1,
    Cancel,
    Error,
    FileMenu,
    Login,
    Open,
    Exit,
    ViewMenu,
    CacheItem,
    AboutItem,
    Applications,
    AllFiles,
    AboutTitle,
    Product,
    Copyright,
    Libraries,
    ServerTitle,
    ServerName,
    NoServerName,
    SignInTitle,
    ServerAsks,
    ProxyAsks,
    UserName,
    Password,
    CacheTitle,
    CacheSize,
    ClearCache,
    CacheCleared,
    InputError,
    WrongCacheSize,
    SecurityWarning,
    StartsProgram,
    Program,
    Parameters,
    MountsFolder,
    Application,
    Folder,
    Purpose,
    OtherFolder,
    AskNoMore,
    FolderTitle,
    LibraryFailed,
    NoSuchFunction,
    NoUrlOnTouch,
    NoUrlOnKey,
    Connect,
    Delete,
    DeleteBookmark,
    NoStartUp,
    LinesDropped,
    NoAnswer,
    CannotWriteSettings,
    SignInRefused,
    FailedLine,
    CertificateAsked,
    CertificateRefused,
    Certificate,
    Passphrase,
    UsesWhatIsThere,
    Allow,
};

class DeviceTexts {
public:
    explicit DeviceTexts(const OzrLangContext& language) : language_(language) {}

    QString operator()(Say what, MessageArguments arguments = {}) const;
    std::string Narrow(Say what, MessageArguments arguments = {}) const;
    QString OfEngine(int code, MessageArguments arguments = {}) const; // a message of the set "OZR"

private:
    std::string Find(std::string_view catalogue, int code, MessageArguments arguments) const;

    const OzrLangContext& language_;
};

QString TextFromNarrow(std::string_view narrow);
std::string NarrowFromText(const QString& text);
