#include "designer/base/files/file_kinds.h"

#include <QStringList>

namespace {

QStringList Words(const char* text) {
    return QString(text).split(' ');
}

} // namespace

std::optional<bool> IsTextExtension(const QString& extension) {
    static const QStringList textKinds =
        Words("ozr ozr40 ozr41 ozr50 ozx ozrext ozx40 ozx41 ozx50 svg xml txt vbp vbw frm sql csv inf log "
              "java js pl "
              "ypl asp ydb htm html bas c cpp css cxx dsw rc dsp h ini reg rtf shtml vbs xhtml xsl url");
    static const QStringList binary = Words(
        "oza oza40 oza41 oza50 ypm exe dll frx nlk ydf zip jpg png bmp jar class lzh doc xls aif avi cab chm "
        "cur pdf gif tar tgz hlp ico mid mp3 mpg obj pcx rgb tif tiff ttc ttf lnk vsd wav wma");
    if (textKinds.contains(extension)) return true;
    if (binary.contains(extension)) return false;
    return std::nullopt;
}

bool IsImageExtension(const QString& extension) {
    static const QStringList images = Words("png bmp dib jpg jpeg jpe jfif gif exf exif");
    return images.contains(extension.toLower());
}

bool IsTextForScripts(const QString& extension) {
    static const QStringList texts = Words("csv json txt");
    return texts.contains(extension.toLower());
}
