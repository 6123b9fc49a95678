#include "designer/base/settings/secrets.h"

#include "designer/base/files/encodings.h"
#include "engine/archive/blowfish_buffer.h"
#include "engine/archive/key_texts.h"
#include "engine/text/base64.h"
#include "platform/base/text/codepage.h"

namespace {

// The protocol's substitution for the bytes from 32 on; it is its own inverse.
constexpr unsigned char cvsSubstitutes[] = {
    114, 120, 53,  79,  96,  109, 72,  108, 70,  64,  76,  67,  116, 74,  68,  87,  111, 52,  75,  119, 49,
    34,  82,  81,  95,  65,  112, 86,  118, 110, 122, 105, 41,  57,  83,  43,  46,  102, 40,  89,  38,  103,
    45,  50,  42,  123, 91,  35,  125, 55,  54,  66,  124, 126, 59,  47,  92,  71,  115, 78,  88,  107, 106,
    56,  36,  121, 117, 104, 101, 100, 69,  73,  99,  63,  94,  93,  39,  37,  61,  48,  58,  113, 32,  90,
    44,  98,  60,  51,  33,  97,  62,  77,  84,  80,  85,  223, 225, 216, 187, 166, 229, 189, 222, 188, 141,
    249, 148, 200, 184, 136, 248, 190, 199, 170, 181, 204, 138, 232, 218, 183, 255, 234, 220, 247, 213, 203,
    226, 193, 174, 172, 228, 252, 217, 201, 131, 230, 197, 211, 145, 238, 161, 179, 160, 212, 207, 221, 254,
    173, 202, 146, 224, 151, 140, 196, 205, 130, 135, 133, 143, 246, 192, 159, 244, 239, 185, 168, 215, 144,
    139, 165, 180, 157, 147, 186, 214, 176, 227, 231, 219, 169, 175, 156, 206, 198, 129, 164, 150, 210, 154,
    177, 134, 127, 182, 128, 158, 208, 162, 132, 167, 209, 149, 241, 153, 251, 237, 236, 171, 195, 243, 233,
    253, 240, 194, 250, 191, 155, 142, 137, 245, 235, 163, 242, 178, 152};
static_assert(std::size(cvsSubstitutes) == 256 - ' ');

} // namespace

bool CanStoreSecret(const QString& secret) {
    return plat::ToNarrowExact(secret.toStdU16String()).has_value();
}

QString EncryptProfileString(const QString& plain, std::optional<std::string_view> key) {
    if (plain.isEmpty()) return {};
    std::string bytes;
    BlowfishEncryptData(ToNarrow(plain), bytes, key.value_or(KeyTexts::Installed().settingsKey),
                        BufferForm::Bare);
    return FromUtf8(Base64Encode(bytes));
}

QString DecryptProfileString(const QString& stored, std::optional<std::string_view> key) {
    const std::string bytes = Base64Decode(stored.toStdString()).value_or("");
    if (bytes.empty()) return {};
    std::string plain;
    BlowfishDecryptData(bytes, plain, key.value_or(KeyTexts::Installed().settingsKey), BufferForm::Bare);
    return FromNarrow(plain.c_str());
}

std::string ScrambleCvsPassword(std::string_view password) {
    std::string scrambled = "A";
    for (const unsigned char byte : password)
        scrambled += static_cast<char>(byte < ' ' ? byte : cvsSubstitutes[byte - ' ']);
    return scrambled;
}
