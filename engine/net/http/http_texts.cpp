#include "engine/net/http/http_texts.h"

#include "engine/net/http/message_row.h"

namespace {

constexpr MessageRow texts[] = {
    {1001, "サーバの応答がありません", "No server response"},
    {1002, "未対応のエンコーディングです", "Encoding is not supported."},
    {1003, "Content-Length未満のデータを読み込み中にサーバから切断されました。",
     "Disconnected from the server while reading the data that is less than Content-Length."},
    {1004, "Chunkデータを読み込み中にサーバから切断されました。",
     "Disconnected from the server while reading the chunked data."},
    {1005, "メモリ不足です", "Not enough memory"},
    {200, "通信は正常に完了しました", "OK"},
    {201, "Created", "Created"},
    {202, "Accepted", "Accepted"},
    {204, "空のデータを受信しました。", "No Content"},
    {300, "要求されたリソースは1セットの一部です。", "Multiple Choices"},
    {301, "要求されたリソースは移動しました", "Moved Permanently"},
    {302, "要求されたリソースは移動しました", "Found"},
    {303, "他のURIを参照してください", "See Other"},
    {304, "更新されていません", "Not Modified"},
    {305, "プロクシを利用してください", "Use Proxy"},
    {400, "リクエストが不正です。", "Bad Request"},
    {401, "ユーザ名またはパスワードが正しくありません。", "Unauthorized"},
    {402, "（予約されたコードです）", "Payment Required"},
    {403, "要求したオブジェクトに対する権限がありません。", "Forbidden"},
    {404, "要求したオブジェクトは見つかりませんでした", "Not Found"},
    {405, "要求したメソッドは許可されていません", "Method Not Allowed"},
    {406, "要求は受理できません", "Not Acceptable"},
    {407, "プロキシ認証が必要です", "Proxy Authentication Required"},
    {408, "タイムアウトしました", "Request Time-out"},
    {409, "コンフリクトしました", "Conflict"},
    {410, "要求したオブジェクトは見つかりませんでした", "Gone"},
    {411, "Lengthが必要です", "Length Required"},
    {412, "preconditionが不正です", "Precondition Failed"},
    {413, "リクエストが大きすぎます", "Request Entity Too Large"},
    {414, "URIが長すぎます", "Request-URI Too Large"},
    {415, "応答可能なメディアタイプがありません", "Unsupported Media Type"},
    {500, "サーバ内でエラーが発生しました。", "Internal Server Error"},
    {501, "サポートされていない機能を参照しました。", "Not Implemented"},
    {502, "ゲートウェイが不正です。", "Bad Gateway"},
    {503, "サーバは応答できる状態にありませんでした。", "Service Unavailable"},
    {504, "ゲートウェイがタイムアウトしました", "Gateway Time-out"},
    {505, "HTTP Version Not Supported", "HTTP Version not supported"},
};

struct ReasonRow {
    int status;
    const char* phrase;
};

// Peers compare these with what they know, so they stay as they have always been sent.
constexpr ReasonRow reasons[] = {
    {200, "OK"},
    {201, "Created"},
    {202, "Accepted"},
    {204, "No Contents"},
    {300, "Multiple Choices"},
    {301, "Moved Permanently"},
    {302, "Moved Temporarily"},
    {303, "See Other"},
    {304, "Not Modified"},
    {305, "Use Proxy"},
    {400, "Bad Request"},
    {401, "Unauthorized"},
    {402, "Payment Requierd"},
    {403, "Forbidden"},
    {404, "Not Found"},
    {405, "Method Not Allowed"},
    {406, "Not Acceptable"},
    {407, "Proxy Authentication Required"},
    {408, "Request Time-out"},
    {409, "Conflict"},
    {410, "Gone"},
    {411, "Length Required"},
    {412, "Precondition Failed"},
    {413, "Request Entity Too Large"},
    {414, "Request-URI Too Large"},
    {415, "Unsupported Media Type"},
    {500, "Server Error"},
    {501, "Not Implemented"},
    {502, "Bad Gateway"},
    {503, "Server Unavailable"},
    {505, "HTTP Version Not Supported"},
};

bool IsControl(unsigned char c) {
    return c < ' ' || c == 127;
}

} // namespace

std::string GetHttpErrorMessage(int code, MessageLanguage language) {
    const std::string number = std::to_string(code);
    if (const MessageRow* row = FindMessage(texts, code))
        return "HTTP " + number + ": " + TextOf(*row, language);
    return GetSocketErrorMessage(code, language) + '(' + number + ')';
}

const char* GetHttpReasonPhrase(int status) {
    for (const ReasonRow& row : reasons)
        if (row.status == status) return row.phrase;
    return "Server Error";
}

bool IsHttpToken(std::string_view text) {
    return IsHttpFieldText(text) && text.find_first_of("()<>@,;:\\\"/[]?={} ") == std::string_view::npos;
}

bool IsHttpFieldText(std::string_view text) {
    return !text.empty() && std::none_of(text.begin(), text.end(), IsControl);
}
