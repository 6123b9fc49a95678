// Texts for HTTP statuses and for the client's own errors, and the checks of what a header may hold.
#pragma once

#include "engine/net/sockets/socket_errors.h"

#include <string>
#include <string_view>

namespace http_error {

constexpr int kNoAnswer = 1001;
constexpr int kUnknownCoding = 1002;
constexpr int kShortBody = 1003;
constexpr int kShortChunk = 1004;
constexpr int kTooLarge = 1005; // for memory, or for a limit of the settings

} // namespace http_error

// Those that ask for name and password.
namespace http_status {

constexpr int kUnauthorized = 401;
constexpr int kUnknownToProxy = 407;

} // namespace http_status

// "HTTP 404: ..." for statuses and client errors, else the socket's text and "(10061)".
std::string GetHttpErrorMessage(int code, MessageLanguage language = MessageLanguage::Japanese);

// What stands behind the status in a status line.
const char* GetHttpReasonPhrase(int status);

bool IsHttpToken(std::string_view text);     // fit for a header's name
bool IsHttpFieldText(std::string_view text); // fit for a header's value
