// The designer's end of a debug link. It lives on the window thread and never waits for its peer.
#pragma once

#include "designer/editor/pane/breakpoint.h"
#include "engine/debug/debug_protocol.h"

#include <QObject>
#include <QPoint>
#include <QPointer>
#include <QTimer>
#include <chrono>

class QIODevice;

// Commands are false when they cannot be handed over; none waits for its answer.
class DebugLink : public QObject, public IBreakpointLink {
    Q_OBJECT

public:
    static constexpr std::chrono::milliseconds patience{3000}; // with a runtime that was told to end

    bool SetRuntimeVersion(std::string_view version); // "4,1,0,0"; false: too old for any command
    bool Supports(int code) const;
    bool CountsUtf16() const { return Supports(DebugCommand::AttachRuntime); } // and speaks UTF-8
    QString DecodeText(std::string_view bytes) const;
    std::string EncodeText(const QString& text) const;

    virtual bool IsRemote() const = 0;
    virtual bool IsReady() const = 0; // for a run

    void AddBreakpoint(const std::string& key, MarkedRange range) override;
    void RemoveBreakpoint(const std::string& key, MarkedRange range) override;
    bool SetEventLog(bool isOn) { return Send({.code = DebugCommand::SetEventLog, .flag = isOn}); }
    bool Pause() { return Send({DebugCommand::Pause}); }
    bool Step(DebugCommand::Code step) { return Send({step}); } // into, over or out
    bool Resume() { return Send({DebugCommand::Resume}); }
    bool Terminate();        // a runtime that does not obey is cut off
    void TerminateAndWait(); // until its end has been told

    bool RequestNodeList(const QString& path, bool groups);
    bool RequestPropertyList(const QString& path);
    bool RequestStackList() { return Send({DebugCommand::RequestStackList}); }
    bool RequestContextNodeList() { return Send({DebugCommand::RequestContextNodeList}); }
    bool Evaluate(const QString& path, bool withProperties, int echo);
    bool RequestClassInfo(const QString& className, QPoint place);

Q_SIGNALS:
    void Notified(const DebugNotification& notification); // never during a wait for a program or a script

protected:
    DebugLink();

    bool Send(const DebugCommand& command);
    void UseStream(QIODevice& stream); // takes it; commands that came too early go out now
    void DropStream();
    void ReceiveSoon();
    bool Receive(); // what has arrived; false when it is no runtime's
    void AwaitBytes(std::chrono::milliseconds time);
    bool HasUnreadBytes() const;

    static constexpr qint64 readAhead = 64 << 10; // a runtime that prints faster than we show must wait

private:
    virtual void Attend() = 0; // receives, and tells of the end when it has come
    virtual void CutOff() = 0;

    int level_ = 4;
    QPointer<QIODevice> stream_;
    std::string early_;
    NotificationReader reader_;
    QTimer cutOff_;
    bool isAttendingDue_ = false;
};
