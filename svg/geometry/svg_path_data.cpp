#include "svg/geometry/svg_path_data.h"

#include "svg/geometry/svg_text_scan.h"

namespace {

constexpr std::string_view numberCharacters = "0123456789.-";

bool IsLetter(char c) {
    return c >= 'A' && c <= 'z';
}

char Capital(char letter) {
    return letter >= 'a' ? static_cast<char>(letter - 'a' + 'A') : letter;
}

int PathCommandArgCount(char letter) {
    constexpr std::string_view letters = "ACHVLMTQSZ", counts = "7611222440";
    const size_t place = letters.find(Capital(letter));
    return place == letters.npos ? -1 : counts[place] - '0';
}

// Counts in the user's units and hands pixels to the path.
class PathDataReader {
public:
    PathDataReader(SvgPoint unit, SvgPath& path) : unit_(unit), path_(path) {}

    void Read(char letter, std::string_view rest) {
        const auto n = svg::ScanNumbers<7>(rest);
        const char command = Capital(letter);
        const SvgPoint base = letter == command ? SvgPoint{} : current_;
        const auto point = [&](size_t first) { return base + SvgPoint{n[first], n[first + 1]}; };
        switch (command) {
        case 'M': path_.MoveTo(GoTo(start_ = point(0))); break;
        case 'L': path_.LineTo(GoTo(point(0))); break;
        case 'H': path_.LineTo(GoTo({base.x + n[0], current_.y})); break;
        case 'V': path_.LineTo(GoTo({current_.x, base.y + n[0]})); break;
        case 'C': Curve(point(0), point(2), point(4)); break;
        case 'S': Curve(Reflection("CS"), point(0), point(2)); break;
        case 'Q': Quad(point(0), point(2)); break;
        case 'T': Quad(Reflection("QT"), point(0)); break;
        case 'A':
            path_.ArcTo(InPixels({n[0], n[1]}), GoTo(point(5)), n[2], svg::Truncate(n[3]),
                        svg::Truncate(n[4]));
            break;
        case 'Z':
            current_ = start_;
            path_.Close();
            break;
        }
        previous_ = command;
    }

private:
    SvgPoint InPixels(SvgPoint p) const { return {p.x * unit_.x, p.y * unit_.y}; }
    SvgPoint GoTo(SvgPoint p) { return InPixels(current_ = p); }
    SvgPoint Reflection(std::string_view after) const {
        return after.find(previous_) == after.npos ? current_ : current_ * 2 - control_;
    }
    void Curve(SvgPoint first, SvgPoint second, SvgPoint end) {
        path_.CurveTo(InPixels(first), InPixels(control_ = second), GoTo(end));
    }
    void Quad(SvgPoint control, SvgPoint end) { path_.QuadTo(InPixels(control_ = control), GoTo(end)); }

    SvgPoint unit_;
    SvgPath& path_;
    SvgPoint current_, start_, control_;
    char previous_ = ' ';
};

} // namespace

std::string NormalizePathData(std::string_view data) {
    std::string spaced(data);
    for (char& c : spaced)
        if (c == ',' || c == '+' || static_cast<signed char>(c) < ' ') c = ' ';
    std::string_view rest = svg::Trimmed(spaced);
    std::string result;
    const auto copyUpTo = [&](size_t end) {
        result += rest.substr(0, end);
        rest.remove_prefix(std::min(end, rest.size()));
    };
    const auto atNumber = [&] { return !rest.empty() && numberCharacters.find(rest[0]) != rest.npos; };

    char letter = 0;
    for (int expected = 0; !rest.empty();) {
        if (IsLetter(rest[0])) {
            expected = PathCommandArgCount(letter = rest[0]);
            if (expected < 0) break;
            copyUpTo(expected == 0 ? 1 : rest.find_first_of(numberCharacters));
        } else if (letter && atNumber()) {
            copyUpTo(rest.find_first_not_of(numberCharacters)); // "10-20" counts as one
            --expected;
        } else if (rest[0] == ' ') {
            copyUpTo(rest.find_first_not_of(' '));
            if (expected != 0 || !atNumber()) continue;
            result += letter = letter == 'M' ? 'L' : letter == 'm' ? 'l' : letter;
            expected = PathCommandArgCount(letter);
        } else {
            break;
        }
    }
    return result.append(rest);
}

void ParsePathData(std::string_view data, SvgPoint unit, SvgPath& path) {
    const std::string text = NormalizePathData(data);
    PathDataReader reader(unit, path);
    for (size_t i = 0; i < text.size(); ++i)
        if (IsLetter(text[i])) reader.Read(text[i], std::string_view(text).substr(i + 1));
}
