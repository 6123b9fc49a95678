// What a program gives to the objects that write themselves into the image of a form.
#pragma once

#include "engine/display/object/ozr_display_object_base.h"
#include "svg/writing/svg_text_params.h"

class SvgExportHook {
public:
    explicit SvgExportHook(std::string folder) : pictureFolder(std::move(folder)) {}
    virtual ~SvgExportHook() = default;

    // For a host that wants more in the image: the texts of buttons and fields, and the backgrounds of pages.
    virtual bool WriteText(SvgWriter&, OzrObject&, std::string_view /*text*/, plat::POINT) { return true; }
    virtual bool WriteImage(SvgWriter&, OzrObject& /*image*/, plat::POINT) { return true; }

    std::string pictureFolder;
    std::vector<std::string> writtenPictures; // their files
};
