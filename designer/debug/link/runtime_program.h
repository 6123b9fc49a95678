// The program that does test runs on this machine, and what it says of itself.
#pragma once

#include <QProcess>
#include <QTimer>

struct ProgramVersion {
    QString text; // "4,1,0,0"; empty: it has not said
    bool servesEveryProduct = false;
};

ProgramVersion ProgramVersionOfLine(const QString& line); // product name, blank, file version

class RuntimeProgram : public QObject {
    Q_OBJECT

public:
    RuntimeProgram();
    ~RuntimeProgram() override;

    const QString& Path() const { return path_; }
    void Use(const QString& path); // and asks it for its version
    const ProgramVersion& Version() const { return version_; }
    void AwaitVersion(); // until two seconds after the question

Q_SIGNALS:
    void Answered(); // not by a program that is missing or says nothing

private:
    void StopAsking();
    void OnFinished(int exitCode, QProcess::ExitStatus status);

    QString path_;
    ProgramVersion version_;
    QProcess question_;
    QTimer patience_;
};
