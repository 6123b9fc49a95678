#include "device/cache/device_cache.h"
#include "device/cache/last_modified.h"
#include "platform/base/files/files.h"
#include "platform/base/text/codepage.h"

#include <filesystem>
#include <gtest/gtest.h>

#include <sys/resource.h>
#include <sys/wait.h>

#include <csignal>

namespace {

namespace fs = std::filesystem;

constexpr char date[] = "Sun, 06 Nov 1994 08:49:37 GMT";

class CacheTest : public ::testing::Test {
protected:
    CacheTest() { EXPECT_TRUE(cache.Open(root.Name(), 0)); }

    bool Store(const std::string& path, const std::string& body, const std::string& host = "host",
               int port = 80) {
        return cache.Store({host, port, path}, date, {ContentKind::Data, body});
    }
    std::string Body(const std::string& path, const std::string& host = "host", int port = 80) {
        const auto entry = cache.Lookup({host, port, path});
        return entry ? entry->bytes : "miss";
    }
    std::string File(const std::string& name) const { return root.Name() + "/cache.v4/" + name; }

    plat::TempFolder root;
    DeviceCache cache;
};

TEST_F(CacheTest, KeepsItsLayout) {
    using namespace std::string_literals;
    ASSERT_TRUE(Store("/a", "old") && Store("/A", "body"));
    EXPECT_EQ(Body("/a", "HOST"), "body");
    EXPECT_FALSE(fs::exists(File("0")));
    EXPECT_EQ(plat::ReadFile(File("1")), "body");
    EXPECT_EQ(plat::ReadFile(File("CACHE.INF.ser")), "\3\0\0\0"s);
    EXPECT_EQ(plat::ReadFile(File("CACHE.INF.ver"))->substr(0, 5), "YOX3C");
    const std::string index = *plat::ReadFile(File("CACHE.INF"));
    EXPECT_EQ(index.substr(0, 16), "\2\0\0\0\1\0\0\0\4\0\0\0\2\0\0\0"s);
    EXPECT_EQ(index.substr(28), "\13\0\0\0\262\13\250\333HOST:80:/A:"s); // with the body's checksum
}

TEST_F(CacheTest, TellsNamesApartWhoseSecondBytesLookLikeOneLetter) {
    const auto path = [](const char* name) { return plat::NarrowFromUtf8(name); };
    ASSERT_TRUE(Store(path("/ホット.png"), "hot") && Store(path("/セット.png"), "set"));
    EXPECT_EQ(Body(path("/ホット.PNG")) + Body(path("/セット.PNG")), "hotset");
    ASSERT_TRUE(cache.Open(root.Name(), 0));
    EXPECT_EQ(Body(path("/ホット.png")) + Body(path("/セット.png")), "hotset");
    cache.Delete({"host", 80, path("/セ")}, true);
    EXPECT_EQ(Body(path("/ホット.png")) + Body(path("/セット.png")), "hotmiss");
}

// A device may be offline when it gets the new program.
TEST_F(CacheTest, TakesFromAnOlderProgramWhatCanBeNoOtherFile) {
    const std::string set = plat::NarrowFromUtf8("/セ"), order = plat::NarrowFromUtf8("/注文.ozr");
    ASSERT_TRUE(Store("/ho", "hot") && Store(order, "order"));
    std::string index = *plat::ReadFile(File("CACHE.INF"));
    index.replace(index.find("/HO"), 3, set); // as it has written "/ホ"
    plat::WriteFile(File("CACHE.INF"), index);
    ASSERT_TRUE(cache.Open(root.Name(), 0));
    EXPECT_EQ(Body(set) + Body(order), "missorder");
    EXPECT_FALSE(fs::exists(File("0")));
}

TEST_F(CacheTest, RemembersWhatWasOfNoUse) {
    ASSERT_TRUE(Store("/a", "half") && Store("/b", "whole"));
    cache.MarkUseless({"host", 80, "/A"});
    DeviceCache next;
    ASSERT_TRUE(next.Open(root.Name(), 0));
    const auto isOfUse = [&](const char* path) { return next.Lookup({"host", 80, path}).value().isOfUse; };
    EXPECT_FALSE(isOfUse("/a"));
    EXPECT_TRUE(isOfUse("/b"));
    ASSERT_TRUE(Store("/a", "whole"));
    EXPECT_TRUE(isOfUse("/a"));
}

TEST_F(CacheTest, ExceedsItsLimitByOneEntryAtMost) {
    ASSERT_TRUE(cache.Open(root.Name(), 2));
    const std::string megabyte(1 << 20, 'x');
    ASSERT_TRUE(Store("/1", megabyte + megabyte.substr(1 << 19)) && Store("/2", megabyte) &&
                Store("/3", megabyte));
    EXPECT_NE(Body("/1").size(), 4U);
    ASSERT_TRUE(Store("/4", megabyte));
    EXPECT_EQ(Body("/1"), "miss");
    EXPECT_TRUE(Body("/2") == megabyte);
}

TEST_F(CacheTest, RemovesOneAPrefixAServerOrAll) {
    for (const char* path : {"/a", "/ab", "/b"}) Store(path, "x");
    Store("/a", "y", "host", 8080);
    cache.Delete({"host", 80, "/a"}, false);
    EXPECT_EQ(Body("/a") + Body("/ab"), "missx");
    cache.Delete({"host", 80, "/a"}, true);
    EXPECT_EQ(Body("/ab") + Body("/b"), "missx");
    cache.Delete({"host", 80, ""}, false);
    EXPECT_EQ(Body("/b") + Body("/a", "host", 8080), "missy");
    EXPECT_EQ(cache.NewestTime("host", 80), 0);
    EXPECT_EQ(cache.NewestTime("HOST", 8080), ParseLastModified(date));
    plat::WriteFile(File("foreign"), "x");
    cache.Delete({}, false);
    EXPECT_EQ(std::distance(fs::directory_iterator(File("")), {}), 3);
}

TEST_F(CacheTest, KeepsHttpAndHttpsApart) {
    const CachePlace plain{"host", 443, "/a"}, secure{"host", 443, "/a", true};
    ASSERT_TRUE(cache.Store(plain, date, {ContentKind::Data, "plain"}));
    EXPECT_FALSE(cache.Lookup(secure));
    ASSERT_TRUE(cache.Store(secure, date, {ContentKind::Data, "secure"}));
    EXPECT_EQ(cache.Lookup(plain)->bytes + cache.Lookup(secure)->bytes, "plainsecure");
    cache.Delete(plain, false);
    EXPECT_FALSE(cache.Lookup(plain) || cache.Lookup(secure));
}

TEST_F(CacheTest, KeepsForItsReaderWhatNeedsASignIn) {
    const auto at = [](const std::string& reader, bool isPersonal = false) {
        return CachePlace{"host", 80, "/a", false, reader, isPersonal};
    };
    const auto read = [&](const std::string& reader) {
        const auto entry = cache.Lookup(at(reader));
        return entry ? entry->bytes : "miss";
    };
    const auto store = [&](const CachePlace& place, const std::string& body) {
        EXPECT_TRUE(cache.Store(place, date, {ContentKind::Data, body}));
    };
    store(at("bank", true), "mine");
    EXPECT_EQ(read("bank") + read("stranger") + read(""), "minemissmiss");
    EXPECT_EQ(Body("/a: bank"), "miss");
    store(at("stranger"), "open");
    EXPECT_EQ(read("bank") + read("stranger"), "mineopen");
    store(at("bank"), "open now");
    EXPECT_EQ(read("bank") + read("stranger"), "open nowopen now");
    store(at("bank", true), "mine");
    cache.Delete(at("stranger"), false);
    EXPECT_EQ(read("bank"), "miss");
}

TEST_F(CacheTest, DropsWhatAServerHasToldAnotherUser) {
    const CachePlace own{"host", 80, "/a", false, "bank", true}, secure{"host", 80, "/s", true, "bank", true},
        elsewhere{"host", 8080, "/a", false, "bank", true};
    const auto kept = [&] {
        DeviceCache next; // of the next start
        EXPECT_TRUE(next.Open(root.Name(), 2));
        std::string found;
        for (const CachePlace& place : {own, secure, elsewhere, CachePlace{"host", 80, "/b"}})
            found += next.Lookup(place) ? '+' : '-';
        return found;
    };
    for (const char* name : {"ann", "Ann", "x:", "ann"}) {
        cache.OnSignedIn("host", 80, name);
        for (const CachePlace& place : {own, secure, elsewhere})
            ASSERT_TRUE(cache.Store(place, date, {ContentKind::Data, "of " + std::string(name)}));
        ASSERT_TRUE(Store("/b", "for all"));
        cache.OnSignedIn("HOST", 80, name);
        cache.OnSignedIn("host", 443, "bob");
        cache.OnSignedIn("host", -1, name + std::string("'s guest")); // at the port that needs no number
        EXPECT_EQ(kept(), "++++");
        cache.OnSignedIn("host", 80, "bob");
        EXPECT_EQ(kept(), "--++");
    }
    ASSERT_TRUE(cache.Open(root.Name(), 2));
    for (const char* path : {"/1", "/2", "/3", "/4"}) Store(path, std::string(1 << 20, 'x'));
    ASSERT_TRUE(cache.Store(own, date, {ContentKind::Data, "of bob"}));
    cache.OnSignedIn("host", 80, "bob"); // is still known when all older bodies are gone
    EXPECT_EQ(kept(), "+---");
}

TEST_F(CacheTest, ReadsDates) {
    ASSERT_TRUE(ParseLastModified(date));
    EXPECT_EQ(ParseLastModified("Sun Nov  6 08:49:37 1994"), ParseLastModified(date));
    EXPECT_EQ(ParseLastModified("Sunday, 06-Nov-94 08:49:37 GMT"), ParseLastModified(date));
    EXPECT_EQ(ParseLastModified(std::string(35, 'x')), 0);
    Store("/a", "kept");
    for (const char* wrong : {"Sun, 06 Nop 1994 08:49:37 GMT", "Sun, 06 Nov 1994 24:49:37 GMT", "x", ""})
        EXPECT_FALSE(cache.Store({"host", 80, "/a"}, wrong, {})) << wrong;
    EXPECT_EQ(Body("/a"), "kept");
    EXPECT_FALSE(fs::exists(File("1")));
}

TEST_F(CacheTest, GoesOnAfterDamage) {
    const auto cut = [](size_t size) { return [size](std::string bytes) { return bytes.substr(0, size); }; };
    const std::tuple<const char*, std::function<std::string(std::string)>, const char*> cases[] = {
        {"CACHE.INF", cut(2), "missmiss"},
        {"CACHE.INF", cut(60), "amiss"},
        {"CACHE.INF", [](std::string bytes) { return bytes.replace(28, 4, "\xFF\xFF\xFF\x7F"); }, "missmiss"},
        {"CACHE.INF", [](std::string bytes) { return bytes.replace(0, 1, 1, '\0'); }, "abb"},
        {"CACHE.INF.ver", cut(12), "missmiss"},
        {"CACHE.INF.ser", cut(1), "abb"},
        {"1", cut(1), "amiss"},
        {"1", [](const std::string& bytes) { return std::string(bytes.size(), '\0'); }, "amiss"},
    };
    for (const auto& [name, damage, left] : cases) {
        cache.Delete({}, false);
        ASSERT_TRUE(Store("/a", "a") && Store("/b", "bb"));
        plat::WriteFile(File(name), damage(*plat::ReadFile(File(name))));
        ASSERT_TRUE(Store("/c", "c")) << name;
        EXPECT_EQ(Body("/a") + Body("/b") + Body("/c"), left + std::string("c")) << name;
    }
}

TEST_F(CacheTest, LosesNothingOnAFullDisk) {
    ASSERT_TRUE(Store("/a", "old"));
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    const rlimit full{20, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const bool isAnyStored = Store("/a", std::string(100, 'x')) || Store("/a", "new"); // no body; no index
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);
    EXPECT_FALSE(isAnyStored);
    EXPECT_EQ(Body("/a"), "old");
}

// After a clearing, serial and numbers are those that this one has seen before.
TEST_F(CacheTest, NoticesAnotherThatHasClearedAndFilledIt) {
    Store("/a", "1");
    DeviceCache other;
    ASSERT_TRUE(other.Open(root.Name(), 0));
    other.Delete({}, false);
    other.Store({"host", 80, "/b"}, date, {ContentKind::Data, "2"});
    EXPECT_EQ(Body("/a") + Body("/b"), "miss2");
}

TEST_F(CacheTest, GivesWholeBodiesWhileAnotherIsKilled) {
    const auto bodyOf = [](int number) {
        return std::string(20000 + number, static_cast<char>('a' + number));
    };
    int hits = 0;
    for (int round = 0; round < 30; round++) {
        const pid_t writer = fork();
        for (int i = round; writer == 0; i++)
            i % 23 ? void(Store('/' + std::to_string(i % 5), bodyOf(i % 5))) : cache.Delete({}, false);
        for (int i = 0; i < 20 + round; i++) {
            if (i == round) kill(writer, SIGKILL);
            const std::string path = '/' + std::to_string(i % 5), body = Body(path);
            EXPECT_TRUE(body == "miss" || body == bodyOf(i % 5));
            hits += body != "miss";
            if (i % 3 == 0) Store(path, bodyOf(i % 5));
        }
        waitpid(writer, nullptr, 0);
    }
    EXPECT_GT(hits, 0);
}

} // namespace
