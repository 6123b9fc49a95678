// A decoded picture. Copies share the pixels.
#pragma once

#include "platform/base/types.h"

#include <memory>

class QImage;

class DibImage {
public:
    // False: it is no picture, or a cut or huge one; the holder is empty then.
    bool LoadMemory(std::string_view bytes);
    bool LoadFile(const std::string& name);
    void Clear() { pixels_.reset(); }

    bool IsEmpty() const { return !pixels_; }
    plat::SIZE Size() const;
    const QImage& Picture() const; // null when empty

    // Stretches the picture, or a part of it, into the area. One thread at a time.
    bool Draw(plat::HDC dc, const plat::RECT& area, const plat::RECT* part = nullptr) const;

private:
    struct Pixels;
    std::shared_ptr<Pixels> pixels_;
};
