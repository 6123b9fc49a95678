#include "designer/editor/search/search_hit.h"

#include <QRegularExpression>
#include <algorithm>
#include <set>
#include <vector>

namespace {

struct Hit {
    QString path, text;
    int line = 0;
};

Hit HitOf(const QString& shown) {
    static const QRegularExpression form(R"(^(.*?)\((\d+)\): (.*)$)");
    const QRegularExpressionMatch match = form.match(shown);
    return {match.captured(1), match.captured(3), match.captured(2).toInt()};
}

// The results cut long lines short.
bool IsShownAs(const QString& shown, QStringView line) {
    constexpr qsizetype shortestCut = 100;
    if (line.endsWith('\r')) line.chop(1);
    return shown.size() < shortestCut ? line == shown : line.startsWith(shown);
}

} // namespace

int LineOfHit(const QString& text, const QStringList& hits, qsizetype chosen) {
    const Hit hit = HitOf(hits.value(chosen));
    std::vector<int> now;
    int number = 0;
    for (const QStringView line : QStringView(text).split('\n'))
        if (++number; IsShownAs(hit.text, line)) now.push_back(number);
    if (now.empty()) return hit.line;
    std::set<int> then;
    for (const QString& shown : hits)
        if (shown.startsWith(hit.path + '(') && shown.endsWith(hit.text))
            if (const Hit other = HitOf(shown); other.text == hit.text) then.insert(other.line);
    // Lines that read the same keep their order.
    if (now.size() == then.size())
        return now[static_cast<size_t>(std::distance(then.begin(), then.find(hit.line)))];
    return *std::ranges::min_element(now, {}, [&](int line) { return std::abs(line - hit.line); });
}
