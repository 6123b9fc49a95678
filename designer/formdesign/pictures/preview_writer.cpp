#include "designer/formdesign/pictures/preview_writer.h"

#include "designer/base/programs/wait.h"
#include "designer/project/model/app_root_node.h"
#include "designer/project/nodes/pj_file.h"
#include "platform/base/files/plain_files.h"

#include <QBuffer>
#include <QFile>

namespace {

bool SavePng(const QImage& picture, const QString& path) {
    QBuffer png;
    return picture.save(&png, "PNG") &&
           !plat::ReplaceFile(path.toStdString(), {png.data().data(), size_t(png.size())});
}

} // namespace

PreviewWriter::PreviewWriter(CAppRootNode& root) : root_(root) {
    thread_.setMaxThreadCount(1); // so the last picture of a file is the one that stays
}

void PreviewWriter::Write(const QImage& picture, const QString& path) {
    thread_.waitForDone();
    if (picture.isNull())
        QFile::remove(path);
    else
        SavePng(picture, path);
}

void PreviewWriter::WriteSoon(const QImage& picture, const QString& path, const QString& designPath) {
    if (picture.isNull()) return Write(picture, path);
    thread_.start([=, this] {
        if (SavePng(picture, path)) QMetaObject::invokeMethod(this, [=, this] { TellOf(path, designPath); });
    });
}

// The design by its path, since the node may be gone.
void PreviewWriter::TellOf(const QString& path, const QString& designPath) {
    CallWhenNotWaiting(*this, [=, this] {
        if (CPjFile* node = root_.FindFileNode(designPath)) Q_EMIT root_.Events().PreviewWritten(node, path);
    });
}
