#pragma once

#include <QImage>
#include <QWidget>

// The picture of the selected file, as large as it fits.
class CPreviewWnd : public QWidget {
public:
    CPreviewWnd();

    void SetFile(const QString& path); // nothing shows for no path, and for what is no picture
    const QImage& Picture() const { return picture_; }

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QImage picture_;
};
