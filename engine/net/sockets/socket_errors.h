// The error numbers of the network that scripts know, whatever this system calls them.
#pragma once

#include <string>

namespace socket_error {

constexpr int kUndefined = 0;
constexpr int kConnectFailed = 1; // without a reason from the system
constexpr int kTimedOut = 2;
constexpr int kInterrupted = 10004; // by a stop signal or by the owner of the connection
constexpr int kInvalidArgument = 10022;
constexpr int kBadAddress = 10049;
constexpr int kAborted = 10053;
constexpr int kReset = 10054;
constexpr int kNotConnected = 10057;
constexpr int kHostNotFound = 11001;
constexpr int kCertificate = 12045;

int FromErrno(int code);
int FromLookup(int code); // an answer of getaddrinfo

} // namespace socket_error

enum class MessageLanguage { Japanese, English };

// "SOCKET 10061: ..."
std::string GetSocketErrorMessage(int code, MessageLanguage language = MessageLanguage::Japanese);
