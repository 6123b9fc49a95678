// The image of a form: an SVG document in which every visible object has drawn itself.
#pragma once

#include "engine/display/print/svg_export_hook.h"

// The origin is that of the parent's client area. False: the object, or one in it, cannot be written.
bool WriteSvg(SvgExportHook& hook, SvgWriter& writer, OzrDisplayObjectBase& object, plat::POINT origin);

// At its declared size, with its corner at (0, 0), as the text of a file.
std::optional<std::string> WriteFormImage(SvgExportHook& hook, OzrDisplayObjectBase& form);

// For the writers of the single classes: where one of them writes, and what most of them write alike.
struct ImageTarget {
    SvgExportHook& hook;
    SvgWriter& writer;
    plat::RECT box; // of the object

    void WriteComment(const OzrObject& object) const;
    std::string Begin(const OzrObject& object) const; // the comment; gives the object's id
    void WriteRect(const plat::RECT& area, const std::string& style) const;
    void WriteBackground(OzrDisplayObjectBase& object) const;
};

bool WriteLabelSvg(const ImageTarget& target, OzrDisplayObjectBase& label);
bool WriteImageButtonSvg(const ImageTarget& target, OzrDisplayObjectBase& button);
bool WriteGroupBoxSvg(const ImageTarget& target, OzrDisplayObjectBase& box);
bool WriteMarkGroupSvg(const ImageTarget& target, OzrDisplayObjectBase& group);
bool WriteMarkItemSvg(const ImageTarget& target, OzrDisplayObjectBase& item);
bool WriteListBoxSvg(const ImageTarget& target, OzrDisplayObjectBase& list);
