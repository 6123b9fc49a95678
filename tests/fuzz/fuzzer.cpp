#include "tests/fuzz/fuzzer.h"

#include <algorithm>
#include <csignal>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <random>

namespace {

const std::vector<FuzzCase>& Cases() {
    static const auto& cases = *new std::vector(FuzzCases()); // what they hold may need Qt to the very end
    return cases;
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
    if (size == 0) return 0;
    const FuzzCase& chosen = Cases()[bytes[0] % Cases().size()];
    if (chosen.holds(std::string(bytes + 1, bytes + size))) return 0;
    std::fprintf(stderr, "%s broke a promise\n", chosen.name);
    std::abort();
}

// The targets never end their Qt, so it and the font library keep what they have read.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:libQt6Gui";
}

#ifdef LIBFUZZER

// Lays the seeds and the dictionary into the folder that scripts/fuzz names.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
    const char* folder = std::getenv("YOX_FUZZ_FOLDER");
    if (!folder) return 0;
    std::ofstream dictionary(std::string(folder) + "/words");
    dictionary << "\" \"\n"; // libFuzzer refuses an empty one
    int files = 0;
    char number = 0;
    for (const FuzzCase& each : Cases()) {
        for (const std::string& seed : each.seeds)
            std::ofstream(std::string(folder) + "/inputs/seed" + std::to_string(++files)) << number << seed;
        for (const std::string& word : each.words) {
            if (word.empty()) continue;
            dictionary << '"' << std::hex;
            for (const unsigned char byte : word) dictionary << "\\x" << byte / 16 << byte % 16;
            dictionary << "\"\n";
        }
        ++number;
    }
    return 0;
}

#else

// Present when the program is built with a sanitizer.
extern "C" void __sanitizer_set_death_callback(void (*callback)()) __attribute__((weak));

namespace {

std::string& lastInput = *new std::string; // leaks are reported when the statics have gone

void KeepLastInput() {
    std::ofstream("failed-input") << lastInput;
    std::fprintf(stderr, "The input is in the file failed-input; behind its first byte it reads:\n%s\n",
                 lastInput.c_str() + !lastInput.empty());
}

void Feed(std::string input) {
    lastInput = std::move(input);
    LLVMFuzzerTestOneInput(reinterpret_cast<const uint8_t*>(lastInput.data()), lastInput.size());
}

// Each round depends on its number alone.
std::string Damage(const FuzzCase::Texts& seeds, const FuzzCase::Texts& words, unsigned round) {
    std::mt19937 random(round);
    const auto below = [&](size_t limit) { return limit ? random() % limit : 0; };
    std::string text = seeds[below(seeds.size())];
    // Many changes at once seldom get far into a target.
    for (size_t change = 1 + below(3) * below(3); change > 0; --change) {
        const size_t at = below(text.size() + 1);
        const size_t length = below(std::min<size_t>(text.size() - at, 20) + 1);
        switch (below(12)) {
        case 0: text.erase(at, length); break;
        case 1: text.insert(below(text.size() + 1), text.substr(at, length)); break;
        case 2: text.replace(at, length, seeds[below(seeds.size())].substr(0, below(60))); break;
        case 3: text.insert(at, 1, static_cast<char>(random())); break;
        case 4:
        case 5:
            if (at < text.size()) text[at] = static_cast<char>(' ' + below('~' - ' '));
            break;
        default:
            if (!words.empty()) text.insert(at, words[below(words.size())]);
        }
    }
    return text;
}

} // namespace

// The arguments are files with inputs that once found a fault.
int main(int argc, char** argv) {
    if (__sanitizer_set_death_callback) __sanitizer_set_death_callback(&KeepLastInput);
    std::signal(SIGABRT, [](int) { KeepLastInput(); });
    for (int i = 1; i < argc; ++i) {
        std::ifstream file(argv[i]);
        if (!file) return 2;
        Feed({std::istreambuf_iterator<char>(file), {}});
    }
    char number = 0;
    for (const FuzzCase& each : Cases()) {
        for (int round = 0; round < each.rounds; ++round)
            Feed(number + Damage(each.seeds, each.words, static_cast<unsigned>(round)));
        std::printf("%s: %d rounds\n", each.name, each.rounds);
        ++number;
    }
}

#endif
