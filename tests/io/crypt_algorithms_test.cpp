#include "engine/io/formats/crypt_algorithms.h"

#include <gtest/gtest.h>

using namespace CryptAlgorithm;

namespace {

const std::string key = "abcd1234";

} // namespace

TEST(CryptAlgorithms, CarryTextsInBase64) {
    for (int32_t algorithm = blowfish; algorithm <= paddedBlowfish; ++algorithm) {
        for (const std::string text : {"hello", "eight ch", ""}) {
            const CryptResult encrypted = EncryptText(algorithm, key, text);
            ASSERT_TRUE(encrypted) << algorithm;
            const CryptResult decrypted = DecryptText(algorithm, key, encrypted.data);
            EXPECT_TRUE(decrypted) << algorithm;
            EXPECT_EQ(decrypted.data, text) << algorithm;
        }
    }
    EXPECT_EQ(EncryptText(blowfish, key, "hello").data, "SOMKDFbiLNXfr97xkoK5SC01DtfYkTdN");
    EXPECT_EQ(EncryptText(paddedBlowfish, key, "hello").data, "+4t5NkhRkHU=");
    EXPECT_EQ(EncryptBuffer(paddedBlowfish, key, "eight ch").data.size(), 16u);
}

TEST(CryptAlgorithms, NameTheirErrors) {
    EXPECT_EQ(CheckCipher("abc", des), CryptError::ShortKey);
    EXPECT_EQ(CheckCipher("abcd", 7), CryptError::UnknownCipher);
    EXPECT_EQ(CheckCipher("abcd", -1), CryptError::UnknownCipher);
    EXPECT_EQ(CheckCipher("abcd", paddedBlowfish), CryptError::None);
    EXPECT_EQ(CheckCipher("abcd", paddedBlowfish, false), CryptError::UnknownCipher);
    EXPECT_EQ(CheckCipher("abcd", rc2, false), CryptError::None);

    for (const int32_t algorithm : {+blowfish, +des, +tripleDes, +twoKeyTripleDes, +rc2}) {
        const CryptResult wrong =
            DecryptText(algorithm, "another", EncryptText(algorithm, key, "hello").data);
        EXPECT_EQ(wrong.error, CryptError::NotDecrypted) << algorithm;
        EXPECT_EQ(wrong.data, "");
    }
    // Nothing tells a wrong key here.
    EXPECT_TRUE(DecryptText(bareBlowfish, "another", EncryptText(bareBlowfish, key, "hello").data));
    EXPECT_EQ(DecryptText(bareBlowfish, key, "not Base64").error, CryptError::NotDecrypted);
    EXPECT_EQ(DecryptBuffer(paddedBlowfish, key, "").error, CryptError::NotDecrypted);

    // The last byte says how much to cut: nothing at 0, no more than 8.
    const std::string none = EncryptBuffer(bareBlowfish, key, "hello").data;
    EXPECT_EQ(DecryptBuffer(paddedBlowfish, key, none).data.size(), 8u);
    const std::string nine = EncryptBuffer(bareBlowfish, key, "sevench\x09").data;
    EXPECT_EQ(DecryptBuffer(paddedBlowfish, key, nine).error, CryptError::NotDecrypted);
}

TEST(CryptAlgorithms, HashInBase64) {
    EXPECT_EQ(HashBuffer(HashAlgorithm::md5, "").data, "1B2M2Y8AsgTpgAmY7PhCfg==");
    EXPECT_EQ(HashBuffer(HashAlgorithm::sha1, "abc").data, "qZk+NkcGgWq6PiVxeFDCbJzQ2J0=");
    EXPECT_EQ(HashBuffer(HashAlgorithm::md4, "abc").data, "pEgBeq8h2FJfwQroeqZynQ==");
    EXPECT_EQ(HashBuffer(3, "abc").error, CryptError::UnknownHash);
}
