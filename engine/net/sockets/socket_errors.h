// The error numbers of the network that scripts know, whatever this system calls them.
#pragma once

#include <string>

namespace socket_error {

constexpr int undefined = 0;
constexpr int connectFailed = 1; // without a reason from the system
constexpr int timedOut = 2;
constexpr int interrupted = 10004; // by a stop signal or by the owner of the connection
constexpr int invalidArgument = 10022;
constexpr int badAddress = 10049;
constexpr int aborted = 10053;
constexpr int reset = 10054;
constexpr int notConnected = 10057;
constexpr int hostNotFound = 11001;
constexpr int certificateWanted = 12044; // of this side
constexpr int certificate = 12045;

int FromErrno(int code);
int FromLookup(int code); // an answer of getaddrinfo

} // namespace socket_error

enum class MessageLanguage { Japanese, English };

// "SOCKET 10061: ..."
std::string GetSocketErrorMessage(int code, MessageLanguage language = MessageLanguage::Japanese);
