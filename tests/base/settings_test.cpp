#include "platform/base/files/settings.h"

#include "platform/base/files/files.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <thread>

using plat::Setting;
using plat::SettingsKey;
using plat::SettingsOwner;

namespace {

class Settings : public testing::Test {
protected:
    Settings() { setenv("YOX_SETTINGS_FOLDER", folder_.Name().c_str(), 1); }
    ~Settings() override { unsetenv("YOX_SETTINGS_FOLDER"); }

    plat::TempFolder folder_;
};

} // namespace

TEST_F(Settings, KeepValuesOfEveryKindUnderOddNames) {
    const std::pair<std::u16string, Setting> values[] = {
        {u"http://host/a=b\"c\\", std::u16string(u"日本 \"x\"\r\n\t\\n\x01 \xD800 end")},
        {u"", std::u16string()},
        {u"number", 0xFFFFFFFFu},
        {u"bytes", plat::SettingBytes{0, 1, 0xFE}},
        {u"no bytes", plat::SettingBytes{}},
    };
    ASSERT_FALSE(SettingsKey::Open(u"Software\\Maker\\Set]tings"));
    std::optional<SettingsKey> key = SettingsKey::Open(u"Software\\Maker\\Set]tings", true);
    ASSERT_TRUE(key);
    ASSERT_TRUE(key->SetAll({std::begin(values), std::end(values)}));

    const std::optional<SettingsKey> again = SettingsKey::Open(u"\\SOFTWARE\\maker\\\\set]TINGS\\");
    ASSERT_TRUE(again);
    for (const auto& [name, value] : values) EXPECT_EQ(again->Get(name), value);
    EXPECT_EQ(again->Names().size(), std::size(values));
    EXPECT_EQ(again->Names()[0], values[0].first);
}

TEST_F(Settings, FindNamesInAnyLetterCaseAndReadNumbersWrittenAsText) {
    std::optional<SettingsKey> key = SettingsKey::Open(u"a", true);
    ASSERT_TRUE(key && key->Set(u"Width", std::u16string(u"200")) &&
                key->Set(u"WIDTH", std::u16string(u"-12")));
    EXPECT_EQ(key->GetNumber(u"width"), -12);
    EXPECT_EQ(key->Names(), std::vector<std::u16string>{u"Width"});
    EXPECT_TRUE(key->Delete(u"wIDTH"));
    EXPECT_FALSE(key->Delete(u"Width"));
    EXPECT_EQ(key->GetNumber(u"Width"), std::nullopt);
}

TEST_F(Settings, DeleteAKeyWithAllBelowItAndNothingBeside) {
    for (const char16_t* path : {u"a\\b\\c", u"a\\bc", u"A\\B"}) ASSERT_TRUE(SettingsKey::Open(path, true));
    EXPECT_TRUE(SettingsKey::DeleteTree(u"a\\b"));
    EXPECT_FALSE(SettingsKey::Open(u"a\\b\\c"));
    EXPECT_FALSE(SettingsKey::Open(u"a\\b"));
    EXPECT_TRUE(SettingsKey::Open(u"a\\bc"));
    EXPECT_TRUE(SettingsKey::Open(u"a")); // exists through what lies below it
    EXPECT_FALSE(SettingsKey::DeleteTree(u"a\\b"));
}

TEST_F(Settings, KeepWhatAPersonWroteAroundThem) {
    const std::string file = plat::SettingsFileName(SettingsOwner::User);
    ASSERT_FALSE(plat::WriteFile(
        file, "# mine\r\n[k]\n# note\n  \"a\"=1\n\"b\" = oops\n\"c\" = \"\\q\"\n\"d\" = 99999999999\n"));
    std::optional<SettingsKey> key = SettingsKey::Open(u"k");
    ASSERT_TRUE(key);
    EXPECT_EQ(key->GetNumber(u"a"), 1);
    EXPECT_EQ(key->Names().size(), 1u);
    ASSERT_TRUE(key->Set(u"a", 2u));
    EXPECT_EQ(plat::ReadFile(file),
              "# mine\n\n[k]\n# note\n\"b\" = oops\n\"c\" = \"\\q\"\n\"d\" = 99999999999\n\"a\" = 2\n");
}

TEST_F(Settings, LoseNoSectionToAByteOrderMark) {
    ASSERT_FALSE(
        plat::WriteFile(plat::SettingsFileName(SettingsOwner::Machine), "\xEF\xBB\xBF[k]\n\"a\" = 1\n"));
    EXPECT_EQ(SettingsKey::Open(u"k", false, SettingsOwner::Machine).value().GetNumber(u"a"), 1);
}

TEST_F(Settings, LoseNothingWhenManyWriteAtOnce) {
    std::vector<std::thread> writers;
    for (char16_t name = u'a'; name < u'i'; ++name)
        writers.emplace_back([name] {
            for (char16_t i = u'0'; i < u'5'; ++i)
                SettingsKey::Open({&name, 1}, true)->Set({&i, 1}, uint32_t{i});
        });
    for (std::thread& writer : writers) writer.join();
    for (char16_t name = u'a'; name < u'i'; ++name)
        EXPECT_EQ(SettingsKey::Open({&name, 1})->Names().size(), 5u);
}

TEST_F(Settings, OfTheMachineStandInAFileOfTheirOwn) {
    ASSERT_TRUE(SettingsKey::Open(u"k", true, SettingsOwner::Machine)->Set(u"x", 1u));
    EXPECT_FALSE(SettingsKey::Open(u"k"));
    std::filesystem::remove(plat::SettingsFileName(SettingsOwner::Machine));
    std::filesystem::create_directory(plat::SettingsFileName(SettingsOwner::Machine));
    EXPECT_FALSE(
        SettingsKey::Open(u"k", true, SettingsOwner::Machine)); // unreadable is not the same as empty
}
