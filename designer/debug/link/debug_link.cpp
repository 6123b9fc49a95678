#include "designer/debug/link/debug_link.h"

#include "designer/base/programs/wait.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/version_numbers.h"

#include <QDeadlineTimer>
#include <QIODevice>
#include <QThread>
#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

int LevelOfVersion(std::string_view version) {
    constexpr plat::VersionNumbers firstVersions[] = {{3}, {3, 2}, {4, 1}, {5, 1}};
    const plat::VersionNumbers numbers = plat::ParseVersion(version);
    return static_cast<int>(std::ranges::upper_bound(firstVersions, numbers) - firstVersions);
}

int LevelOfCommand(int code) {
    using enum DebugCommand::Code;
    return code >= AttachRuntime ? 4 : code >= RequestContextNodeList ? 3 : code >= StepOut ? 2 : 1;
}

} // namespace

DebugLink::DebugLink() {
    cutOff_.setSingleShot(true);
    cutOff_.callOnTimeout(this, [this] { CutOff(), ReceiveSoon(); });
}

bool DebugLink::SetRuntimeVersion(std::string_view version) {
    level_ = LevelOfVersion(version);
    return level_ > 0;
}

bool DebugLink::Supports(int code) const {
    return code >= DebugCommand::AddBreakpoint && code <= DebugCommand::AttachRuntime &&
           level_ >= LevelOfCommand(code);
}

QString DebugLink::DecodeText(std::string_view bytes) const {
    return QString::fromStdU16String(CountsUtf16() ? plat::WideFromUtf8(bytes) : plat::FromNarrow(bytes));
}

std::string DebugLink::EncodeText(const QString& text) const {
    return CountsUtf16() ? text.toStdString() : plat::ToNarrow(text.toStdU16String());
}

// Commands

bool DebugLink::Send(const DebugCommand& command) {
    const std::optional<std::string> record = command.Encode();
    const bool isTooNew = LevelOfCommand(command.code) > std::max(level_, 1);
    if (!record || isTooNew || !IsRunning()) return false;
    if (!stream_)
        early_ += *record;
    else if (stream_->isOpen())
        stream_->write(record->data(), std::ssize(*record));
    return true;
}

void DebugLink::AddBreakpoint(const std::string& key, MarkedRange range) {
    Send({.code = DebugCommand::AddBreakpoint, .url = key, .value1 = range.start, .value2 = range.end});
}

void DebugLink::RemoveBreakpoint(const std::string& key, MarkedRange range) {
    Send({.code = DebugCommand::RemoveBreakpoint, .url = key, .value1 = range.start, .value2 = range.end});
}

bool DebugLink::RequestNodeList(const QString& path, bool groups) {
    return Send({.code = DebugCommand::RequestNodeList, .text = EncodeText(path), .value1 = groups});
}

bool DebugLink::RequestPropertyList(const QString& path) {
    return Send({.code = DebugCommand::RequestPropertyList, .text = EncodeText(path)});
}

bool DebugLink::Evaluate(const QString& path, bool withProperties, int echo) {
    return Send(
        {.code = DebugCommand::Evaluate, .text = EncodeText(path), .value1 = withProperties, .value2 = echo});
}

bool DebugLink::RequestClassInfo(const QString& className, QPoint place) {
    return Send({.code = DebugCommand::RequestClassInfo,
                 .text = EncodeText(className),
                 .value1 = place.x(),
                 .value2 = place.y()});
}

bool DebugLink::Terminate() {
    if (!Send({DebugCommand::Terminate})) return false;
    if (!cutOff_.isActive()) cutOff_.start(patience);
    return true;
}

void DebugLink::TerminateAndWait() {
    for (Terminate(); IsRunning(); Attend()) {
        if (cutOff_.remainingTime() <= 0) CutOff();
        AwaitBytes(5ms);
    }
}

// The stream

void DebugLink::UseStream(QIODevice& stream) {
    stream_ = &stream;
    stream.setParent(this);
    connect(&stream, &QIODevice::readyRead, this, &DebugLink::ReceiveSoon);
    connect(&stream, &QIODevice::readChannelFinished, this, &DebugLink::ReceiveSoon);
    stream.write(QByteArray::fromStdString(std::exchange(early_, {})));
    ReceiveSoon();
}

void DebugLink::DropStream() {
    if (QIODevice* stream = std::exchange(stream_, nullptr)) {
        stream->disconnect(this);
        stream->deleteLater();
    }
    early_.clear();
    reader_ = {};
    cutOff_.stop();
}

// From the event loop, so that what follows may show boxes, and the window paints between two portions.
void DebugLink::ReceiveSoon() {
    if (std::exchange(isAttendingDue_, true)) return;
    QTimer::singleShot(0, this, [this] {
        CallWhenNotWaiting(*this, [this] {
            isAttendingDue_ = false;
            Attend();
        });
    });
}

bool DebugLink::Receive() {
    const bool hasNews = HasUnreadBytes();
    if (hasNews) reader_.Add(stream_->readAll().toStdString());
    while (const std::optional<DebugNotification> next = reader_.Next()) Q_EMIT Notified(*next);
    // A runtime that sends its profile obeys, however slow the line is.
    if (hasNews && cutOff_.isActive() && reader_.HasBegun(DebugNotification::Profile)) cutOff_.start();
    return !reader_.IsBroken();
}

bool DebugLink::HasUnreadBytes() const {
    return stream_ && stream_->isOpen() && stream_->bytesAvailable() > 0;
}

void DebugLink::AwaitBytes(std::chrono::milliseconds time) {
    const QDeadlineTimer end(time);
    if (stream_ && stream_->bytesToWrite() > 0) stream_->waitForBytesWritten(0);
    if (!stream_ || !stream_->waitForReadyRead(static_cast<int>(time.count())))
        QThread::msleep(static_cast<unsigned long>(end.remainingTime()));
}
