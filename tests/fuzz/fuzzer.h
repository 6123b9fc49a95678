// Feeds damaged inputs to a target, which must neither crash nor break its own promises. Each round depends
// on its number alone. A program runs all its targets for a fixed number of rounds, or with arguments: FIRST
// COUNT.
#pragma once

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <random>
#include <string>
#include <vector>

// Present when the program is built with a sanitizer.
extern "C" void __sanitizer_set_death_callback(void (*callback)()) __attribute__((weak));

class Fuzzer {
public:
    // The words are pieces that damage more than random bytes do.
    using Texts = std::vector<std::string>;
    using Target = std::function<bool(const std::string&)>;

    Fuzzer(int argc, char** argv, int rounds)
        : first_(argc > 1 ? std::atoi(argv[1]) : 0), count_(argc > 2 ? std::atoi(argv[2]) : rounds) {
        if (__sanitizer_set_death_callback) __sanitizer_set_death_callback(&Report);
    }

    void Run(const char* name, const Texts& seeds, const Texts& words, const Target& target) {
        name_ = name;
        for (round_ = first_; round_ < first_ + count_; ++round_) {
            input_ = Damage(seeds, words, static_cast<unsigned>(round_));
            if (target(input_)) continue;
            Report();
            std::exit(1);
        }
        std::printf("%s: %d rounds\n", name, count_);
    }

private:
    static void Report() {
        std::fprintf(stderr, "%s failed in round %d with this input:\n%s\n", name_, round_, input_.c_str());
    }

    static std::string Damage(const Texts& seeds, const Texts& words, unsigned round) {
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
            default: text.insert(at, words[below(words.size())]);
            }
        }
        return text;
    }

    int first_;
    int count_;
    static inline const char* name_ = "";
    static inline int round_ = 0;
    static inline std::string input_;
};
