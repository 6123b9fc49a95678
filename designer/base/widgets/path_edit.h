#pragma once

#include <QWidget>

class QLineEdit;

// A field for a path, with a button that browses for it.
class PathEdit : public QWidget {
    Q_OBJECT

public:
    enum Kind { File, Folder };
    explicit PathEdit(Kind kind, QWidget* parent = nullptr);

    QLineEdit& Field() const { return *field_; }
    QString Path() const;
    void SetPath(const QString& path);

Q_SIGNALS:
    void Changed();
    void Browsed();

private:
    void Browse();

    Kind kind_;
    QLineEdit* field_;
};
