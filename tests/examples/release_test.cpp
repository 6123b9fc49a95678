// examples/shop, delivered in a folder for each release: a device gets the next one whole, and in the middle
// of a session nothing of it.
#include "platform/ui/window/input.h"
#include "tests/device/device_fixture.h"
#include "tests/net/script_host.h"

#include <filesystem>

namespace {

std::string Cacheable(const std::string& body) {
    return "HTTP/1.1 200 OK\r\nLast-Modified: Sun, 06 Nov 1994 08:49:37 GMT\r\nContent-Length: " +
           std::to_string(body.size()) + "\r\n\r\n" + body;
}

class Releases : public DeviceTest {
protected:
    // The fixed start script names it, and its scripts say which one they are.
    void Deliver(const std::string& release) {
        const std::string shop = SourcePath("examples/shop");
        for (const auto& entry : std::filesystem::recursive_directory_iterator(shop)) {
            if (!entry.is_regular_file()) continue;
            std::string text = *plat::ReadFile(entry.path());
            if (entry.path().extension() == ".ozr") text += "\nprint(\"" + release + "\");";
            const std::string name = entry.path().lexically_relative(shop);
            site.Put("/" + release + "/" + name, Cacheable(text));
        }
        site.Put("/menu.ozr", Cacheable("//.Login(\"" + site.Url("/" + release + "/") + "\");"));
    }
    // As they come from a scanner, or with the keys of the shop's buttons.
    std::string Scan(plat::TextView codes) { return plat::ScanText(device->Shell().View(), codes), Settle(); }
    std::string Press(int key) { return plat::PressKey(device->Shell().View(), key), Settle(); }

    Site site{};
};

TEST_F(Releases, ComeWholeAtTheNextStartAndLeaveOrdersWhereTheyAre) {
    Deliver("r1");
    EXPECT_EQ(Start(site.Url("/")), "r1|r1|r1|r1|r1|r1");
    Scan(u"1001\n");
    Press(plat::VK_F1);
    Scan(u"101\n");
    Deliver("r2");
    EXPECT_EQ(Press(plat::VK_F1 + 3), "r1") << "the question whether to place the order";
    EXPECT_EQ(Run("//.confirm.Accept(); print(//.screens.outbox.orders.RowCount);"), "1");

    site.Requests();
    EXPECT_EQ(Start(site.Url("/")), "r2|r2|r2|r2|r2|r2");
    EXPECT_EQ(site.Requests().find("/r1/"), std::string::npos);
    Scan(u"1001\n");
    EXPECT_EQ(Run("print(//.screens.home.waiting.Value);"), "Orders waiting to be sent: 1");
}

} // namespace
