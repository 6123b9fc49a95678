#include "engine/archive/blowfish_buffer.h"
#include "engine/archive/blowfish_cipher.h"
#include "engine/archive/cipher.h"
#include "engine/archive/little_endian.h"
#include "tests/archive/hex.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

const std::string keyText = "abcd1234";

} // namespace

TEST(Cipher, GivesTheKnownBytesAndTakesThemBack) {
    struct Case {
        CipherSpec spec;
        std::string plain, hex;
    };
    const Case cases[] = {
        {{CipherKind::Des}, "hello", "02298411101d625d"},
        {{CipherKind::TripleDes}, "hello", "9aa3bb55e0e76742"},
        {{CipherKind::TwoKeyTripleDes}, "hello", "b60d88ee66e10ed9"},
        {{CipherKind::Rc2}, "hello", "317babc6394f7979"},
    };
    for (const Case& c : cases) {
        const CipherResult encrypted = EncryptBytes(c.spec, keyText, c.plain);
        EXPECT_EQ(Hex(encrypted.data), c.hex);
        EXPECT_EQ(DecryptBytes(c.spec, keyText, encrypted.data).data, c.plain);
    }
}

TEST(Cipher, TellsBadDataFromMissingAlgorithms) {
    const CipherSpec des = {CipherKind::Des};
    const std::string encrypted = EncryptBytes(des, keyText, "hello").data;
    EXPECT_EQ(DecryptBytes(des, "another", encrypted).fault, CipherFault::BadData);
    EXPECT_EQ(DecryptBytes(des, keyText, "12345").fault, CipherFault::BadData);
    EXPECT_EQ(DecryptBytes(des, keyText, "").fault, CipherFault::BadData);
    const CipherResult tooLong = EncryptBytes({CipherKind::Rc2, 256}, keyText, "hello");
    EXPECT_EQ(tooLong.fault, CipherFault::Provider);
    EXPECT_NE(tooLong.systemCode, 0u);
}

TEST(Cipher, HashesBytes) {
    EXPECT_EQ(Hex(HashBytes(HashKind::Sha1, "abc").data), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(Hex(HashBytes(HashKind::Md4, "abc").data), "a448017aaf21d8525fc10ae87aa6729d");
    EXPECT_EQ(Hex(HashBytes(HashKind::Md5, "").data), "d41d8cd98f00b204e9800998ecf8427e");
}

TEST(Blowfish, EncryptsBlocksWithLittleEndianHalves) {
    const BlowfishCipher cipher(keyText);
    EXPECT_EQ(Hex(cipher.EncryptBuffer(std::string(8, '\0'))), "84e639017e2b3451");
    const std::string two = cipher.EncryptBuffer("12345678"
                                                 "12345678");
    EXPECT_EQ(two.substr(0, 8), two.substr(8));
    EXPECT_EQ(cipher.DecryptBuffer(cipher.EncryptBuffer("a")), "a\0\0\0\0\0\0\0"s);
    EXPECT_EQ(BlowfishCipher("x").EncryptBuffer("y"),
              BlowfishCipher(std::string(72, 'x')).EncryptBuffer("y"));
    EXPECT_EQ(BlowfishCipher(std::string(72, 'x') + "1").EncryptBuffer("y"),
              BlowfishCipher(std::string(72, 'x') + "2").EncryptBuffer("y"));
}

TEST(Blowfish, KeepsTheLengthInTheHeaderForm) {
    std::string out;
    BlowfishEncryptData("hello", out, keyText, BufferForm::Bare);
    EXPECT_EQ(Hex(out), "f9061007a852b8d5");
    BlowfishEncryptData("hello", out, keyText);
    EXPECT_EQ(Hex(out), "48e30a0c56e22cd5dfafdef19282b9482d350ed7d891374d");
    EXPECT_EQ(BlowfishDecryptData(out, out, keyText), BlowfishResult::Done);
    EXPECT_EQ(out, "hello");

    BlowfishEncryptData("", out, keyText);
    EXPECT_EQ(out.size(), 16u);
    EXPECT_EQ(BlowfishDecryptData(out, out, keyText), BlowfishResult::Done);
    EXPECT_EQ(out, "");
}

TEST(Blowfish, RefusesWhatIsNoEncryptedBuffer) {
    const auto decrypt = [](std::string plain, size_t cut = 0) {
        std::string out, data = BlowfishCipher(keyText).EncryptBuffer(plain);
        data.resize(data.size() - cut);
        return BlowfishDecryptData(data, out, keyText);
    };
    const auto header = [](uint32_t version, uint32_t length) {
        std::string bytes = "YOX\0"s;
        AppendLittle(bytes, version);
        AppendLittle(bytes, length);
        return bytes + "data";
    };
    EXPECT_EQ(decrypt(header(0x01000000, 4)), BlowfishResult::Done);
    EXPECT_EQ(decrypt(header(0, 4)), BlowfishResult::Done);
    EXPECT_EQ(decrypt(header(0x01000001, 4)), BlowfishResult::NewerVersion);
    EXPECT_EQ(decrypt(header(0x01000000, 5)), BlowfishResult::NotEncrypted);
    EXPECT_EQ(decrypt(header(0x01000000, 0xFFFFFFFF)), BlowfishResult::NotEncrypted);
    EXPECT_EQ(decrypt(header(0x01000000, 4), 1), BlowfishResult::NotEncrypted);
    EXPECT_EQ(decrypt("12345678"), BlowfishResult::NotEncrypted);

    std::string out;
    BlowfishEncryptData("hello", out, keyText);
    EXPECT_EQ(BlowfishDecryptData(out, out, "another"), BlowfishResult::NotEncrypted);
    EXPECT_EQ(BlowfishDecryptData("1234567", out, keyText, BufferForm::Bare), BlowfishResult::NotEncrypted);
    EXPECT_EQ(BlowfishEncryptData("hello", out, ""), BlowfishResult::NoKey);
    EXPECT_EQ(BlowfishEncryptData(std::string(longestBlowfishInput + 1, 'x'), out, keyText),
              BlowfishResult::TooLong);
}

TEST(Blowfish, CarriesTextsInBase64) {
    for (const KeyText& key : {KeyText(), KeyText(keyText)}) {
        const std::string stored = EncryptTextToBase64("secret", key);
        EXPECT_EQ(stored.size(), 32u);
        EXPECT_EQ(DecryptTextFromBase64(stored, key), "secret");
        EXPECT_EQ(DecryptTextFromBase64(stored, "another"), "");
    }
    EXPECT_EQ(EncryptTextToBase64(""), "");
    EXPECT_EQ(DecryptTextFromBase64("no Base64!"), "");
}
