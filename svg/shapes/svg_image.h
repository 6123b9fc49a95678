#pragma once

#include "svg/shapes/svg_shape.h"

#include <functional>

class QImage;

// Gives the picture that an href names, or none.
using SvgImageLoader = std::function<QImage(const std::string& href)>;

class SvgImage : public SvgShape {
public:
    // Asks once for each href that gives a picture. Without a loader it only forgets a picture of another
    // href.
    void Load(const SvgImageLoader& loader);

    std::optional<SvgArea> GetArea() const override { return picture_ ? SvgShape::GetArea() : std::nullopt; }
    void DrawFill(SvgRenderer& renderer, plat::HDC dc, const Paint* paint) const override;

private:
    struct Picture;

    void Build(SvgRenderer& renderer, Look& look) override;
    bool TakesServers() const override { return false; }
    bool Covers(SvgPoint p) const override { return picture_ && GetArea()->Contains(p); }
    SvgBox Frame() const;

    std::shared_ptr<const Picture> picture_;
};
