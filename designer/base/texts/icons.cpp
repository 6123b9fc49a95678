#include "designer/base/texts/icons.h"

#include "designer/base/files/file_kinds.h"
#include "designer/base/files/paths.h"
#include "designer/base/texts/built_in_files.h"

#include <QApplication>
#include <QIconEngine>
#include <QMimeDatabase>
#include <QPainter>
#include <QPalette>
#include <QPixmapCache>
#include <QSvgRenderer>
#include <algorithm>
#include <functional>
#include <map>

namespace {

// Draws anew for each size and palette, so that icons are sharp at every scale and follow the theme.
class SvgIconEngine : public QIconEngine {
public:
    explicit SvgIconEngine(QByteArray svg) : svg_(std::move(svg)), hash_(qHash(svg_)) {}

    QIconEngine* clone() const override { return new SvgIconEngine(svg_); }

    void paint(QPainter* painter, const QRect& area, QIcon::Mode mode, QIcon::State state) override {
        const int side = std::min(area.width(), area.height());
        const QRect square(area.x() + (area.width() - side) / 2, area.y() + (area.height() - side) / 2, side,
                           side);
        painter->drawPixmap(square,
                            pixmap(square.size() * painter->device()->devicePixelRatio(), mode, state));
    }

    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State) override {
        const int side = std::min(size.width(), size.height());
        const QByteArray ink = Ink(mode).name().toLatin1();
        const QString key = QString::asprintf("icon %zx %d %d %s", hash_, side, mode, ink.constData());
        QPixmap picture;
        if (side <= 0 || QPixmapCache::find(key, &picture)) return picture;
        picture = QPixmap(side, side);
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        QByteArray svg = QByteArray(svg_).replace("currentColor", ink);
        // Selections are mostly blue, on which our blue and violet would vanish.
        if (mode == QIcon::Selected) svg.replace("#3d8bdd", ink).replace("#9a73d8", ink);
        QSvgRenderer(svg).render(&painter);
        if (mode == QIcon::Disabled) Fade(painter, picture.rect());
        painter.end();
        QPixmapCache::insert(key, picture);
        return picture;
    }

private:
    static QColor Ink(QIcon::Mode mode) {
        const QPalette palette = QApplication::palette();
        if (mode == QIcon::Selected) return palette.color(QPalette::HighlightedText);
        return palette.color(QPalette::Window).lightness() < 128 ? QColor(0xD0D4DA) : QColor(0x454B54);
    }

    static void Fade(QPainter& painter, const QRect& area) {
        QColor grey = Ink(QIcon::Normal);
        grey.setAlphaF(0.35f);
        painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
        painter.fillRect(area, grey);
    }

    QByteArray svg_;
    size_t hash_;
};

// Empty when there is no such file.
std::string_view SvgOf(std::string_view name) {
    static const auto files = [] {
        std::map<std::string_view, std::string_view> byName;
        for (const DesignerFile& file : BuiltInFiles())
            if (const size_t folder = file.path.rfind("/icons/"); folder != file.path.npos)
                byName[file.path.substr(file.path.find('/', folder + 1) + 1)] = file.bytes;
        return byName;
    }();
    const auto found = files.find(std::string(name) + ".svg");
    return found == files.end() ? std::string_view() : found->second;
}

// Null when the desktop has none, which Qt finds out by looking into all of its folders.
QIcon ThemeIcon(const QString& name) {
    static std::map<QString, QIcon> icons;
    const auto [known, isNew] = icons.try_emplace(name);
    if (isNew && QIcon::hasThemeIcon(name)) known->second = QIcon::fromTheme(name);
    return known->second;
}

} // namespace

bool HasIcon(std::string_view name) {
    return !SvgOf(name).empty();
}

QIcon IconFromSvg(std::string_view svg) {
    if (svg.empty()) return {};
    return QIcon(new SvgIconEngine(QByteArray(svg.data(), static_cast<qsizetype>(svg.size()))));
}

QIcon Icon(std::string_view name) {
    static std::map<std::string, QIcon, std::less<>> icons;
    if (const auto known = icons.find(name); known != icons.end()) return known->second;
    if (!name.empty() && !HasIcon(name)) qWarning("There is no icon \"%s\".", std::string(name).c_str());
    return icons[std::string(name)] = IconFromSvg(SvgOf(name));
}

QIcon FileIcon(const QString& fileName) {
    const QString extension = GetFileExtension(fileName).toLower();
    if (extension.startsWith("ozr") || extension.startsWith("ozx")) return Icon("script");
    if (extension.startsWith("oza")) return Icon("archive");
    if (extension == "ypm") return Icon("project");
    const QMimeType type = QMimeDatabase().mimeTypeForFile(fileName, QMimeDatabase::MatchExtension);
    if (const QIcon icon = type.isDefault() ? QIcon() : ThemeIcon(type.iconName()); !icon.isNull())
        return icon;
    if (IsImageExtension(extension)) return Icon("image");
    return Icon(IsTextExtension(extension).value_or(type.inherits("text/plain")) ? "text-file" : "file");
}
