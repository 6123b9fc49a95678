// Scripts that run, and that a careless writer would damage.
#pragma once

#include "designer/base/files/encodings.h"

#include <algorithm>
#include <array>
#include <random>
#include <span>
#include <vector>

inline const std::vector<std::string> awkwardScripts = {
    "Form F {\r\n\tX=10 /* left */ ;\r\n\tWidth = 200; /* wide */\r\n\t/* about a */\r\n\tLabel a;\r\n"
    "\tLabel p, q;\r\n\tLabel A1, /* b */ B1,\r\n\t\tC1 { Y = 4; }\r\n\tLabel r, s = \"é\";\r\n"
    "\tif (1) { X = X; } else if (0) { Width; Height; } else Y;\r\n\tButton 押す { Title = \"表\"; "
    "}\r\n}\r\n",

    "#encoding \"utf-8\"\nNumber base = 4;\nForm F {\n  Label sum = base + 1;\n  xmlDocument d << xml <<-<a "
    "b=\"}\">{</a>->>;\n"
    "  Record it[] { String t; }\n  it << csv (t) {\n\"x\n};\n  do base; while (0);\n  try { base; } catch "
    "(e) { }\n"
    "  Label:Number n = -5 { }\n  Function f(a, b) { return \"}\"; }\n  { Label inner; }\n}",

    "Form F{Label a;Label b[2]{X=1;}Number c[]<<{\n1\n2\n};for(var i=0;i<2;i++)if(i){i;}else{i;}Label z=1;}"
    "\x1a Label tail; {",
};

// Decisions, one from each byte: so a fuzzer can steer them. Behind the end the first way is taken.
class Choices {
public:
    explicit Choices(std::string bytes) : bytes_(std::move(bytes)) {}
    static Choices AtRandom(unsigned seed) {
        std::string bytes(100, 0);
        std::ranges::generate(bytes, std::mt19937(seed));
        return Choices(bytes);
    }

    const std::string& Bytes() const { return bytes_; }
    bool AreLeft() const { return taken_ < bytes_.size(); }
    size_t Below(size_t count) { return AreLeft() ? static_cast<uint8_t>(bytes_[taken_++]) % count : 0; }
    auto OneOf(const auto& ways) { return ways[Below(std::size(ways))]; }

private:
    std::string bytes_;
    size_t taken_ = 0;
};

// A script file put together from awkward pieces. No value depends on another object than a `base`, and no
// property is set twice, so what an edit must bring about is plain.
class AwkwardFile {
public:
    static constexpr char library[] = "package lib { class Special extends Number { } }"; // as "lib.ozr"

    AwkwardFile(Choices& choices, TextEncoding itsEncoding) : encoding(itsEncoding), choices_(choices) {
        const bool isNamed = encoding == encodingEuc || (encoding == encodingUtf8 && choices.Below(2));
        const std::string directive = encoding == encodingEuc ? "EUC-JP" : "utf-8";
        std::string text = isNamed ? "#encoding \"" + directive + "\"\n" : "";
        text += "import \"lib.ozr\";\nNumber base = 4; /* ≒ */\nForm F {" + Members(2) + "}";
        text += choices.OneOf(std::array{"", "\n", "\x1a Label tail; {"});
        QString lines = FromUtf8(text);
        if (choices.Below(2)) lines.replace("\n", "\r\n");
        bytes = ConvertUtf8ToEncoding(lines.toStdString(), encoding, !isNamed).bytes;
        if (encoding == encodingSjis) bytes.replace(bytes.find("\x81\xE0"), 2, "\x87\x90"); // its second code
    }

    const TextEncoding encoding;
    std::string bytes;

private:
    // "@" stands for a new name, "%" for members.
    static constexpr const char* heads[] = {"", "X=10 /* left */ ;", "Width = 200; /* wide */\n",
                                            "Y = 1; X = 2;"};
    static constexpr const char* pieces[] = {
        "Label @;",
        "/* about it */\n\tLabel @; /* behind it */\n",
        "Label @, @;",
        "Label @, /* middle */ @,\n\t\t@ { Y = 4; }",
        "Label @, @[2], @ = \"表\";",
        "Label @ = base + 1;",
        "Label @ = base + 2 { X = 3; }",
        "Label /* class */ @ /* name */ = 7 /* value */ ;",
        "Label:Number @ = -5 { }",
        "Label @{Value=\"}\";X=1;}",
        "Label @ {\n\t\tX &= //.base; /* bound */\n\t\tFunction OnTouch(e) { if (e) { return \"{\"; } }\n\t}",
        "Label @[2] { X = 1; }",
        "Label @[] << csv {\n1\n2\n};",
        "Number @[] << {\n1\n\"2\"\n};",
        "xmlDocument @ << xml <<-<a b=\"}\">{'</a>->>;",
        "Special @ { Value = 5; }",
        "if (base) base; else if (0) { base; base; } else base;",
        "for (var i = 0; i < 2; i++) if (i) { i; } else { i; }",
        "do base; while (0);",
        "try { base; } catch (e) { }",
        "Function @(a, b) { return \"}\"; }",
        "{ Label @; }",
        "Form @ {%}",
    };

    std::string Members(int levels) {
        std::string text = choices_.OneOf(heads);
        text += "Number base = 4;"; // out of sight in the bodies beside it
        for (size_t left = 1 + choices_.Below(6); left > 0; left--) {
            text += choices_.OneOf(std::array{"\n\t", "\n  ", " ", ""});
            for (const char c : std::string_view(choices_.OneOf(pieces)))
                text += c == '@'   ? NewName()
                        : c != '%' ? std::string(1, c)
                        : levels   ? Members(levels - 1)
                                   : "";
        }
        return text + choices_.OneOf(std::array{"\n", " ", ""});
    }

    std::string NewName() {
        names_++;
        return (names_ % 4 ? "o" : "表") + std::to_string(names_);
    }

    Choices& choices_;
    int names_ = 0;
};
