// How fast the runtime starts, loads and calls, and what it costs while it does nothing. On the screen that
// DISPLAY names, or on none.
#include "bench/measure.h"
#include "device/program/device_application.h"
#include "engine/net/sockets/ozr_socket.h"
#include "platform/base/files/files.h"
#include "platform/base/system/process.h"
#include "platform/ui/window/message.h"
#include "tests/places.h"

#include <QApplication>

#include <unistd.h>
#include <zlib.h>

#include <fstream>

using namespace std::chrono_literals;

namespace {

constexpr char lastModified[] = "Sun, 06 Nov 1994 08:49:37 GMT";

double Megabytes() {
    size_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return static_cast<double>(resident) * getpagesize() / (1 << 20);
}

// An application of 50 scripts; one connection at a time, kept open.
class Server {
public:
    Server() {
        listener_.StopOn(&stop_);
        listener_.Listen(0);
        thread_ = std::jthread([this] {
            while (const std::unique_ptr<OzrSocket> peer = listener_.Accept()) Serve(*peer);
        });
    }
    ~Server() { stop_.Set(); }
    std::string Url() const { return "http://127.0.0.1:" + std::to_string(listener_.GetPort()); }

private:
    static void Serve(OzrSocket& peer) {
        for (std::string request, line; peer.ReadLine(request, {});) {
            while (peer.ReadLine(line, {}) && !line.empty()) continue;
            const std::string body =
                request.starts_with("GET /menu")
                    ? "Form f {} for (var i = 0; i < 50; i++) f.Get(Str(i) + \".ozr\");"
                    : "Label l" + std::to_string(std::atoi(&request[5])) + " { Value = \"part\"; }";
            peer.SendAll(
                "HTTP/1.1 200 OK\r\nConnection: Keep-Alive\r\nLast-Modified: " + std::string(lastModified) +
                "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body);
        }
    }

    plat::StopSignal stop_;
    OzrSocket listener_;
    std::jthread thread_;
};

void Settle(DeviceApplication& device) {
    for (int quiet = 0; quiet < 3; std::this_thread::sleep_for(100us)) {
        QApplication::processEvents();
        quiet = device.Shell().IsIdle() ? quiet + 1 : 0;
    }
}

// In a process of its own, as a user starts it. It says when it is painted.
void Show(const std::string& folder, const std::string& url, bool stays) {
    DeviceApplication device({.url = url, .workFolder = folder});
    device.Start();
    Settle(device);
    if (!stays) return void(std::puts("painted")), void(std::fflush(stdout));
    plat::PumpMessages(1000);
    const double seconds = MeanTime(1, [](int) { plat::PumpMessages(4000); }) / 1000;
    Report("an idle form: processor", 100 * seconds / 4, "%");
    Report("an idle form: memory", Megabytes(), "MB");
}

void MeasureStarts(const std::string& folder, const Server& server) {
    const std::string self = plat::ProgramFolder() + "/bench_device";
    const auto start = [&](const std::string& url) {
        double best = 1e9;
        for (int round = 0; round < 5; round++) {
            std::shared_ptr<plat::Process> process;
            const auto awaitPainting = [&] {
                process = plat::Process::Start(self, {"show", folder, url}, {.capturesOutput = true});
                while (process->ReadOutput().value_or("painted").find("painted") == std::string::npos)
                    continue;
            };
            best = std::min(best, BestTime(1, awaitPainting, ClockTime));
            process->WaitForExit();
        }
        return best;
    };
    Report("the start form is painted", start(""), "ms");
    Report("the example of controls is painted", start(SourcePath("examples/controls/menu.ozr")), "ms");
    Report("an application of 50 cached scripts", start(server.Url()), "ms");
    plat::Process::Start(self, {"stay", folder, ""})->WaitForExit();
}

void MeasureCache(const std::string& folder) {
    constexpr int entries = 10000;
    DeviceCache cache;
    cache.Open(folder, 0);
    CacheIndex index;
    const auto place = [](int i) {
        return CachePlace{"server", 80, "/scripts/" + std::to_string(i) + ".ozr"};
    };
    const std::string body(2000, 'x');
    const auto checksum =
        static_cast<uint32_t>(crc32_z(0, reinterpret_cast<const Bytef*>(body.data()), body.size()));
    for (int i = 0; i < entries; i++) {
        std::ofstream(folder + "/cache.v4/" + std::to_string(i)) << body;
        index.Append({index.TakeNumber(), static_cast<uint32_t>(body.size()), ContentKind::Script, 0,
                      DeviceCache::MakeKey(place(i)), 0, checksum});
    }
    (void)plat::WriteFile(folder + "/cache.v4/CACHE.INF", index.Bytes());
    const double hit = MeanTime(entries, [&](int i) { cache.Lookup(place(i)).value(); });
    Report("a cache hit among 10,000 entries", hit * 1000, "us");
}

void MeasureRunning(const std::string& folder, const Server& server) {
    const std::string form = folder + "/form.ozr";
    (void)plat::WriteFile(form, "Form f { Button b {} EditBox e { Y = 100; } }");
    DeviceApplication device(
        {.url = form, .workFolder = folder, .programFolder = plat::ProgramFolder() + "/../device_folder"});
    device.Start();
    const auto run = [&](const std::string& source) {
        Settle(device);
        const auto work = [&] { device.Shell().WaitForRun(*device.Context().RunSource(source, {})); };
        return BestTime(3, work, ClockTime);
    };
    const auto runCurl = [&] {
        const auto process =
            plat::Process::Start("curl", {"-s", "-o", "/dev/null", server.Url() + "/x?[1-1000]"});
        if (process) process->WaitForExit();
    };
    const double curl = BestTime(3, runCurl, ClockTime);
    const double own = run("var s = findHttpSession(\"" + server.Url() +
                           "/\"); for (var i = 0; i < 1000; i++) s.get(\"x\");");
    Report("1,000 small requests", own, "ms");
    Report("the same, in times of curl's", own / curl, "times");
    Report("a call to the peer",
           run("var o = new ExternalObject(\"T\"); for (var i = 0; i < 5000; i++) o.Invoke(\"Echo\", i);") /
               5,
           "us");
    const auto login = [&](int times) {
        MeanTime(times, [&](int) {
            device.Context().RunSource("//.Login(\"file://" + form + "\");", {}), Settle(device);
        });
    };
    login(20);
    const double before = Megabytes();
    login(1000);
    Report("1,000 Logins add", Megabytes() - before, "MB");
}

} // namespace

int main(int count, char** words) {
    if (qEnvironmentVariableIsEmpty("DISPLAY")) qputenv("QT_QPA_PLATFORM", "offscreen");
    int ownWords = 1;
    const QApplication application(ownWords, words);
    if (count == 4) return Show(words[2], words[3], words[1] == std::string_view("stay")), 0;
    const plat::TempFolder folder;
    qputenv("YOX_SETTINGS_FOLDER", folder.Name().c_str());
    const Server server;
    MeasureStarts(folder.Name() + "/starts", server);
    MeasureCache(folder.Name() + "/full");
    MeasureRunning(folder.Name(), server);
}
