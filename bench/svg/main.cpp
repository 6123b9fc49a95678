// bench_svg                       times the drawing library
// bench_svg IN.svg OUT [DOTS]     draws 720 by 600 units of a file into a picture or a PDF, to be looked at
#include "bench/measure.h"
#include "platform/base/files/files.h"
#include "platform/base/system/process.h"
#include "tests/svg/test_drawing.h"

#include <QGuiApplication>
#include <QPainter>
#include <QPdfWriter>

namespace {

std::string MixedShapes(int count) {
    const char* shapes[] = {"<rect width='9' height='8'", "<circle r='5'", "<path d='M0 0C5 9 9 9 9 0z'",
                            "<polygon points='0,0 9,2 4,9'"};
    std::string text = "<svg xmlns='http://www.w3.org/2000/svg' width='1000' height='1000'>";
    for (int i = 0; i < count; ++i)
        text += shapes[i % 4] + (" stroke='navy' fill='#" + std::to_string(100 + i % 899)) +
                "' transform='translate(" + std::to_string(i % 100 * 10) + ' ' +
                std::to_string(i / 100 * 10) + ")'/>";
    return text + "</svg>";
}

std::string ClippedShapes(int count) {
    std::string text = "<clipPath id='c'><path d='M500 0";
    for (int i = 0; i < 500; ++i)
        text += 'L' + std::to_string(500 + 400 * std::sin(i)) + ' ' + std::to_string(500 + 400 * std::cos(i));
    text += "z'/></clipPath>";
    for (int i = 0; i < count; ++i)
        text += "<rect width='90' height='80' fill='green' clip-path='url(#c)' x='" +
                std::to_string(i % 90 * 10) + "' y='" + std::to_string(i / 90 * 20) + "'/>";
    return TestDrawing::Wrapped(text);
}

// The peer's time includes its start and the writing of a PNG file.
void TimePeer(const std::string& drawing) {
    const plat::TempFile in(".svg"), out(".png");
    if (plat::WriteFile(in.Name(), drawing)) return;
    const auto convert = [&] {
        const auto peer = plat::Process::Start("rsvg-convert", {in.Name(), "-o", out.Name()});
        return peer && peer->WaitForExit() == 0;
    };
    if (convert()) Measure("the same by rsvg-convert, into a file", 5, convert);
}

bool Convert(const char* from, const QString& to, double dots) {
    const TestDrawing drawing(plat::ReadFile(from).value_or(""), dots);
    if (!drawing.svg) return false;
    if (to.endsWith(".pdf")) {
        QPdfWriter writer(to);
        writer.setResolution(static_cast<int>(dots));
        QPainter painter(&writer);
        return drawing.svg->Render(plat::OwnedDc(plat::WrapPainter(painter)));
    }
    const plat::POINT size = svg::Round(SvgPoint{720, 600} * (dots / 96));
    const SvgPixelBuffer picture = drawing.Picture(size.x, size.y);
    return QImage(reinterpret_cast<uchar*>(picture.Pixels().data()), size.x, size.y, QImage::Format_RGB32)
        .save(to);
}

} // namespace

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    if (argc > 2) return !Convert(argv[1], argv[2], argc > 3 ? std::atof(argv[3]) : 96);

    std::string data = "<rows>";
    for (int i = 0; i < 100'000; ++i) data += "<line n='1'><text>a</text></line>";
    data += "</rows>";
    Measure("200,000 elements of a data file, names unknown", 5, [&] { ParseXml(data); });
    RegisterSvgNames();
    Measure("the same, with the names of SVG", 5, [&] { ParseXml(data); });

    const std::string many = MixedShapes(10'000);
    Measure("10,000 shapes from text to picture", 5, [&] { TestDrawing(many).Picture(1000, 1000); });
    TimePeer(many);
    const TestDrawing shapes(many);
    Measure("a look-up among them", 5, [&] { shapes.svg->ElementFromPoint({500, 500}); });
    const TestDrawing clipped(ClippedShapes(2000));
    Measure("2,000 shapes in one clip path of 500 points", 5, [&] { clipped.Picture(1000, 1000); });
    const TestDrawing gradient(
        TestDrawing::Wrapped("<linearGradient id='g' y2='1'><stop stop-color='red'/><stop offset='1'/>"
                             "</linearGradient><rect width='1000' height='1000' fill='url(#g)'/>"));
    Measure("a gradient of 1000 by 1000", 5, [&] { gradient.Picture(1000, 1000); });
}
