#include "engine/archive/arc_extractor.h"
#include "engine/archive/arc_packer.h"
#include "engine/archive/blowfish_buffer.h"
#include "engine/archive/little_endian.h"
#include "tests/archive/hex.h"

#include <gtest/gtest.h>

#include <random>

using namespace std::string_literals;

namespace {

constexpr uint32_t noon = 0x5A8C6000; // 2025-04-12 12:00:00

std::string Noise(size_t length, unsigned seed = 1) {
    std::mt19937 random(seed);
    std::string bytes(length, '\0');
    for (char& byte : bytes) byte = static_cast<char>(random());
    return bytes;
}

struct Sample {
    std::string name, content;
};

const std::vector<Sample>& Samples() {
    static const std::vector<Sample> samples = {
        {"project.xml", "<project/>"},
        {"img/\x95\x5C.bin", Noise(32)},
        {"empty", ""},
        {"a/b/text.ozr", std::string(100000, 'x')},
        {"noise", Noise(3000)},
    };
    return samples;
}

CArcPacker Packer(const std::string& keyword, int32_t mode) {
    CArcPacker packer;
    for (const Sample& sample : Samples()) packer.AddFile(sample.name, sample.content, noon);
    packer.SetPassword(keyword);
    packer.SetMode(mode);
    return packer;
}

std::string Packed(const std::string& keyword = "", int32_t mode = 0) {
    CArcPacker packer = Packer(keyword, mode);
    EXPECT_TRUE(packer.Pack());
    return packer.Image();
}

void ExpectSamples(CArcExtractor& archive) {
    ASSERT_TRUE(archive.ReadDirectory());
    ASSERT_EQ(archive.Entries().size(), Samples().size());
    for (size_t i = 0; i < Samples().size(); ++i) {
        EXPECT_EQ(archive.Entries()[i].name, Samples()[i].name);
        EXPECT_EQ(archive.ExtractEntry(archive.Entries()[i]), Samples()[i].content);
    }
}

} // namespace

TEST(Archive, ReadsBackWhatWasPacked) {
    struct Case {
        const char* keyword;
        int32_t mode;
    };
    for (const auto& [keyword, mode] :
         {Case{"", 0}, Case{"", 56}, Case{"key", 0}, Case{"key", 56}, Case{"key", 128}, Case{"key", -1}}) {
        CArcExtractor archive;
        ASSERT_TRUE(archive.Open(Packed(keyword, mode)));
        EXPECT_EQ(archive.Keyword(), keyword);
        ExpectSamples(archive);
        for (const CArcCentralDir& entry : archive.Entries()) EXPECT_EQ(entry.IsEncrypted(), *keyword != 0);
    }
}

TEST(Archive, HasTheStoredLayout) {
    CArcPacker packer;
    packer.AddFile("a/b.ozr", "", noon);
    ASSERT_TRUE(packer.Pack());
    EXPECT_EQ(Hex(packer.Image()), "504b0304"
                                   "1400"
                                   "0000"
                                   "0800"
                                   "00608c5a"
                                   "00000000"
                                   "02000000"
                                   "00000000"
                                   "0700"
                                   "0000"
                                   "612f622e6f7a72"
                                   "0300"
                                   "504b0102"
                                   "170b"
                                   "1400"
                                   "0000"
                                   "0800"
                                   "00608c5a"
                                   "00000000"
                                   "02000000"
                                   "00000000"
                                   "0700"
                                   "0000"
                                   "0000"
                                   "0000"
                                   "0000"
                                   "00000000"
                                   "00000000"
                                   "612f622e6f7a72"
                                   "504b0506"
                                   "0000"
                                   "0000"
                                   "0100"
                                   "0100"
                                   "35000000"
                                   "27000000"
                                   "0000");
}

TEST(Archive, KeepsTheKeywordBeforeTheEndRecord) {
    struct Case {
        int32_t mode;
        std::string head;
        size_t length;
    };
    // Head, data and end record; the Base64 text of 24 encrypted bytes ends with a zero byte.
    for (const Case& c : {Case{0,
                               "73459373"
                               "07000000",
                               7},
                          Case{56,
                               "73459374"
                               "38000000"
                               "08000000",
                               8},
                          Case{-1,
                               "73459374"
                               "ffffffff"
                               "21000000",
                               33}}) {
        const std::string image = Packed("keyword", c.mode);
        const size_t start = image.size() - 22 - c.length - c.head.size() / 2;
        EXPECT_EQ(Hex(image.substr(start, c.head.size() / 2)), c.head);
    }
}

TEST(Archive, OpensWhenItIsEmpty) {
    for (const char* keyword : {"", "keyword"}) {
        CArcPacker packer;
        packer.SetPassword(keyword);
        ASSERT_TRUE(packer.Pack());
        CArcExtractor archive;
        ASSERT_TRUE(archive.Open(packer.Image()));
        EXPECT_EQ(archive.Keyword(), keyword);
        EXPECT_TRUE(archive.ReadDirectory());
        EXPECT_TRUE(archive.Entries().empty());
        EXPECT_FALSE(archive.Open(packer.Image().substr(0, packer.Image().size() - 1)));
        EXPECT_FALSE(archive.ReadDirectory());
    }
}

TEST(Archive, FindsTheEndRecordBeforeOtherBytes) {
    CArcExtractor archive;
    ASSERT_TRUE(archive.Open(Packed("keyword") + "a comment"));
    EXPECT_EQ(archive.Keyword(), "keyword");
    ExpectSamples(archive);
}

TEST(Archive, KeepsPlainEntriesReadableWithoutTheKeyword) {
    const std::string plain = Packed(), encrypted = Packed("keyword", ArchiveMode::blowfish);
    KeyTexts other;
    other.archivePassword = "elsewhere00";
    CArcExtractor archive(other);
    ASSERT_TRUE(archive.Open(plain));
    ExpectSamples(archive);
    ASSERT_TRUE(archive.Open(encrypted));
    EXPECT_EQ(archive.Keyword(), "");
    ASSERT_TRUE(archive.ReadDirectory());
    EXPECT_EQ(archive.ExtractEntry(archive.Entries()[0]), std::nullopt);
}

// Some writers let only 40 bits of an RC2 key count.
TEST(Archive, FindsOutHowManyBitsOfTheKeyCount) {
    const KeyTexts keys;
    const CipherSpec weak = {CipherKind::Rc2, 56, 40};
    const std::string keyword = "keyword";
    CArcPacker packer;
    packer.AddFile("a", "content", noon);
    ASSERT_TRUE(packer.Pack());
    const std::string data = packer.Image().substr(31, packer.Entries()[0].compressedSize);

    CArcCentralDir entry = packer.Entries()[0];
    const std::string encrypted = EncryptBytes(weak, keyword + keys.archiveKeySuffix, data).data;
    entry.flags = CArcLocalHeader::encryptedFlag;
    entry.compressedSize = static_cast<uint32_t>(encrypted.size());
    std::string image;
    entry.CArcLocalHeader::Write(image);
    image += encrypted;
    CArcEndRecord end;
    end.entries = 1;
    end.directoryOffset = static_cast<uint32_t>(image.size());
    entry.Write(image);
    const std::string block = EncryptBytes(weak, keys.archivePassword, keyword).data;
    image += "\x73\x45\x93\x74";
    AppendLittle<uint32_t>(image, 56);
    AppendLittle(image, static_cast<uint32_t>(block.size()));
    image += block;
    end.Write(image);

    CArcExtractor archive;
    ASSERT_TRUE(archive.Open(image));
    EXPECT_EQ(archive.Keyword(), keyword);
    ASSERT_TRUE(archive.ReadDirectory());
    EXPECT_EQ(archive.ExtractEntry(archive.Entries()[0]), "content");
}

TEST(Archive, RefusesDamagedEntries) {
    const std::string image = Packed();
    CArcExtractor archive;
    ASSERT_TRUE(archive.Open(image));
    ASSERT_TRUE(archive.ReadDirectory());
    const CArcCentralDir good = archive.Entries()[0];
    const auto extract = [&](auto change) {
        CArcCentralDir entry = good;
        change(entry);
        return archive.ExtractEntry(entry);
    };
    EXPECT_TRUE(extract([](auto&) {}));
    EXPECT_FALSE(extract([](auto& e) { e.crc ^= 1; }));
    EXPECT_FALSE(extract([](auto& e) { e.versionNeeded = 10; }));
    EXPECT_FALSE(extract([](auto& e) { e.method = CArcLocalHeader::stored; }));
    EXPECT_FALSE(extract([](auto& e) { e.method = 12; }));
    EXPECT_FALSE(extract([](auto& e) { --e.uncompressedSize; }));
    EXPECT_FALSE(extract([](auto& e) { e.uncompressedSize = 0xFFFFFFFF; }));
    EXPECT_FALSE(extract([](auto& e) { e.compressedSize = 0xFFFFFFFF; }));
    EXPECT_FALSE(extract([](auto& e) { e.headerOffset = 0xFFFFFFFF; }));
    EXPECT_FALSE(extract([](auto& e) { e.flags = CArcLocalHeader::encryptedFlag; }));

    // A name length of 65535 reaches beyond the end of the archive, not back before the record.
    std::string longName = image;
    const auto directory = ReadLittle<uint32_t>(image, image.size() - 6);
    WriteLittle<uint16_t>(longName, directory + 28, 0xFFFF);
    ASSERT_TRUE(archive.Open(longName));
    EXPECT_FALSE(archive.ReadDirectory());
    EXPECT_TRUE(archive.Entries().empty());
}

TEST(Archive, ReadsStoredEntries) {
    CArcCentralDir entry;
    entry.name = "a";
    entry.method = CArcLocalHeader::stored;
    entry.versionNeeded = 10;
    entry.compressedSize = entry.uncompressedSize = 3;
    entry.crc = 0x352441C2;
    std::string image;
    entry.CArcLocalHeader::Write(image);
    image += "abc";
    CArcEndRecord end;
    end.entries = 1;
    end.directoryOffset = static_cast<uint32_t>(image.size());
    entry.Write(image);
    end.Write(image);
    CArcExtractor archive;
    ASSERT_TRUE(archive.Open(image) && archive.ReadDirectory());
    EXPECT_EQ(archive.ExtractEntry(archive.Entries()[0]), "abc");
}

TEST(Archive, WritesTheTimeAsText) {
    CArcCentralDir entry;
    entry.dateTime = noon;
    EXPECT_EQ(entry.TimeText(), "Sat Apr 12 12:00:00 2025\n");
    entry.dateTime = 0x00210000;
    EXPECT_EQ(entry.TimeText(), "Tue Jan  1 00:00:00 1980\n");
    for (const uint32_t wrong : {0x00000000u, 0x005E0000u, 0x0021C000u, 0x0021001Eu}) {
        entry.dateTime = wrong;
        EXPECT_EQ(entry.TimeText(), "");
    }
}

TEST(Packer, ReportsEveryStageInOrderAndStopsWhenTold) {
    std::string seen;
    const auto record = [&](PackStage stage, const CArcCentralDir& entry) {
        seen += std::to_string(static_cast<int>(stage)) + (entry.IsEncrypted() ? "e " : " ");
        return true;
    };
    CArcPacker packer;
    packer.AddFile("a", "1", noon);
    packer.AddFile("b", "2", noon);
    packer.SetPassword("keyword");
    ASSERT_TRUE(packer.Pack(record));
    EXPECT_EQ(seen, "0 1 2 3e 0 1 2 3e ");

    CArcPacker stopped = Packer("", 0);
    const auto stopAtThird = [&](PackStage stage, const CArcCentralDir& entry) {
        return stage != PackStage::Compressed || entry.name != Samples()[2].name;
    };
    EXPECT_FALSE(stopped.Pack(stopAtThird));
    EXPECT_EQ(stopped.Image(), "");
}

TEST(Packer, RefusesWhatNobodyCouldRead) {
    CArcPacker longKeyword = Packer(std::string(1016, 'k'), 0);
    EXPECT_FALSE(longKeyword.Pack());
    CArcPacker longestKeyword = Packer(std::string(1015, 'k'), 0);
    EXPECT_TRUE(longestKeyword.Pack());
    CArcPacker badMode = Packer("keyword", 1000);
    EXPECT_FALSE(badMode.Pack());
    CArcPacker longName;
    longName.AddFile(std::string(0x10000, 'n'), "", noon);
    EXPECT_FALSE(longName.Pack());
    CArcPacker many;
    for (int i = 0; i < 32768; ++i) many.AddFile("n", "", noon);
    EXPECT_FALSE(many.Pack());
}
