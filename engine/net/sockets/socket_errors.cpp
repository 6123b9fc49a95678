#include "engine/net/sockets/socket_errors.h"

#include "engine/net/http/message_row.h"

#include <netdb.h>

#include <algorithm>
#include <cerrno>

namespace {

constexpr MessageRow texts[] = {
    {0, "未定義の通信エラーが発生しました。", "An undefined communication error occurred."},
    {1, "connectに失敗しましたが、OSからエラーが報告されませんでした。",
     "Connecting failed, but the system reported no error."},
    {2, "サーバの応答がタイムアウトしました。", "The server's answer timed out."},
    {10013, "権限が不足しています。", "Permission denied."},
    {10048, "ポートはすでに使用されています。", "The port is already in use."},
    {10049, "サーバに接続できません。", "Cannot connect to the server."},
    {10047, "サポートされていないアドレスファミリーを参照しました。", "The address family is not supported."},
    {10037, "操作はすでに実行されています。", "The operation is already in progress."},
    {10053, "セッションが中断しました。", "The connection was aborted."},
    {10061, "サーバが応答しません。接続に失敗しました。",
     "The server does not answer. The connection was refused."},
    {10054, "接続先からセッションがリセットされました。", "The peer reset the connection."},
    {10039, "接続先が必要です。", "A destination is required."},
    {10014, "不正なアドレスを参照しました。", "Bad address."},
    {10064, "接続先のシステムは動作していません。", "The host is down."},
    {10065, "接続先に到達できません。", "The host cannot be reached."},
    {10036, "操作はすでに実行されています。", "The operation is in progress."},
    {10004, "割り込みが発生しました。", "Interrupted."},
    {10022, "不正なパラメータが使用されました。", "Invalid argument."},
    {10056, "すでに接続されています。", "Already connected."},
    {10024, "オープンしているファイルが多すぎます。", "Too many open sockets."},
    {10040, "送信データが大きすぎます。", "The message is too long."},
    {10050, "ネットワークは使用できません。", "The network is down."},
    {10052, "ネットワークはリセットされました。", "The network was reset."},
    {10051, "ネットワークは到達できません。", "The network cannot be reached."},
    {10055, "バッファが不足しています。", "No buffer space."},
    {10042, "プロトコルオプションが不正です。", "Bad protocol option."},
    {10057, "接続されていません。", "Not connected."},
    {10038, "不整な操作を実行しました。", "Not a socket."},
    {10045, "サポートされていない操作を実行しました。", "The operation is not supported."},
    {10046, "サポートされていないアドレスファミリーを参照しました。",
     "The protocol family is not supported."},
    {10067, "プロセス数が多すぎます。", "Too many processes."},
    {10043, "サポートされていないプロトコルを参照しました。", "The protocol is not supported."},
    {10041, "不正なプロトコルを参照しました。", "Wrong protocol type."},
    {10058, "接続はクローズされています。", "The connection is shut down."},
    {10044, "サポートされていないソケットタイプを参照しました。", "The socket type is not supported."},
    {10060, "応答がありません。", "Timed out."},
    {10035, "リソースが不足しています。", "The resource is temporarily unavailable."},
    {11001, "指定のホスト名の名前解決ができませんでした。接続先のホスト名を確認してください。",
     "The host name was not found. Please check the name of the host."},
    {10093, "OS内部エラー：socketが初期化されていません。", "System error: sockets are not started."},
    {11004, "OS内部エラー：データがありません", "System error: the host name has no data."},
    {11003, "OS内部エラー：回復不可能なエラーが発生しました。", "System error: the name server failed."},
    {10091, "OS内部エラー：ネットワークが使用できません。", "System error: the network is unavailable."},
    {11002, "ホスト名の検索で応答がありません。再実行してください。",
     "The look-up of the host name got no answer. Please try again."},
    {10092, "OS内部エラー：WINSOCK.DLLのバージョンが不正です",
     "System error: this version of sockets is not supported."},
    {10101, "システムは停止処理が続行中です。", "The system is shutting down."},
    {12044, "サーバがクライアント証明書を要求しています。", "The server wants a client certificate."},
    {12045, "サーバの証明書を信頼できません。", "The server's certificate cannot be trusted."},
};

struct CodePair {
    int system, script;
};

constexpr CodePair errnoCodes[] = {
    {EINTR, 10004},        {ECANCELED, 10004},       {EACCES, 10013},          {EPERM, 10013},
    {EFAULT, 10014},       {EINVAL, 10022},          {EMFILE, 10024},          {ENFILE, 10024},
    {EAGAIN, 10035},       {EINPROGRESS, 10036},     {EALREADY, 10037},        {ENOTSOCK, 10038},
    {EBADF, 10038},        {EDESTADDRREQ, 10039},    {EMSGSIZE, 10040},        {EPROTOTYPE, 10041},
    {ENOPROTOOPT, 10042},  {EPROTONOSUPPORT, 10043}, {ESOCKTNOSUPPORT, 10044}, {EOPNOTSUPP, 10045},
    {EPFNOSUPPORT, 10046}, {EAFNOSUPPORT, 10047},    {EADDRINUSE, 10048},      {EADDRNOTAVAIL, 10049},
    {ENETDOWN, 10050},     {ENETUNREACH, 10051},     {ENETRESET, 10052},       {ECONNABORTED, 10053},
    {ECONNRESET, 10054},   {EPIPE, 10054},           {ENOBUFS, 10055},         {ENOMEM, 10055},
    {EISCONN, 10056},      {ENOTCONN, 10057},        {ESHUTDOWN, 10058},       {ETIMEDOUT, 10060},
    {ECONNREFUSED, 10061}, {EHOSTDOWN, 10064},       {EHOSTUNREACH, 10065},
};

constexpr CodePair lookupCodes[] = {
    {EAI_NONAME, 11001}, {EAI_AGAIN, 11002}, {EAI_FAIL, 11003}, {EAI_NODATA, 11004}, {EAI_MEMORY, 10055},
};

template <size_t Count>
int Translate(const CodePair (&codes)[Count], int code, int otherwise) {
    const auto pair =
        std::find_if(std::begin(codes), std::end(codes), [&](const CodePair& p) { return p.system == code; });
    return pair == std::end(codes) ? otherwise : pair->script;
}

} // namespace

int socket_error::FromErrno(int code) {
    return Translate(errnoCodes, code, connectFailed);
}

int socket_error::FromLookup(int code) {
    return Translate(lookupCodes, code, hostNotFound);
}

std::string GetSocketErrorMessage(int code, MessageLanguage language) {
    const MessageRow* row = FindMessage(texts, code);
    return "SOCKET " + std::to_string(code) + ": " + TextOf(row ? *row : texts[0], language);
}
