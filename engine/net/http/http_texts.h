// Texts for HTTP statuses and for the client's own errors, and the checks of what a header may hold.
#pragma once

#include "engine/net/sockets/socket_errors.h"

#include <string>
#include <string_view>

namespace http_error {

constexpr int noAnswer = 1001;
constexpr int unknownCoding = 1002;
constexpr int shortBody = 1003;
constexpr int shortChunk = 1004;
constexpr int tooLarge = 1005; // for memory, or for a limit of the settings

} // namespace http_error

// Those that ask for name and password.
namespace http_status {

constexpr int unauthorized = 401;
constexpr int unknownToProxy = 407;

} // namespace http_status

// "HTTP 404: ..." for statuses and client errors, else the socket's text and "(10061)".
std::string GetHttpErrorMessage(int code, MessageLanguage language = MessageLanguage::Japanese);

// What stands behind the status in a status line.
const char* GetHttpReasonPhrase(int status);

bool IsHttpToken(std::string_view text);     // fit for a header's name
bool IsHttpFieldText(std::string_view text); // fit for a header's value
