// A form whose script is at work while keys and taps come.
#pragma once

#include "tests/display/form_fixture.h"

#include "platform/ui/window/host.h"

#include <QApplication>
#include <QKeyEvent>
#include <future>

class BusyFormTest : public FormTest {
protected:
    void Scan(const std::string& text, uint64_t stamp = 1) {
        plat::ScanText(View(), plat::Text(text.begin(), text.end()), stamp);
    }
    void SendKey(int key, const char* text, uint64_t stamp, bool isRepeat) {
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text, isRepeat);
        event.setTimestamp(stamp);
        QApplication::sendEvent(plat::HostWidget(View()), &event);
    }
    void TypeByHand(const std::string& text, uint64_t stamp) {
        for (const char letter : text) {
            const int key = letter == '\r' ? int(Qt::Key_Return) : letter == '\t' ? int(Qt::Key_Tab) : letter;
            SendKey(key, std::string(1, letter).c_str(), stamp += 100, false);
        }
    }

    // A script that prints stands still from Hold to LetGo.
    void Hold() {
        release_ = {};
        device->Context().printOutput = [released = release_.get_future().share()](std::string_view) {
            released.wait();
        };
    }
    void AwaitBusy() {
        while (!device->Shell().Forms().IsBusy()) plat::PumpMessages(5);
    }
    void LetGo() {
        release_.set_value();
        ASSERT_TRUE(plat::Settle());
        device->Context().printOutput = [this](std::string_view line) { printed += line; };
    }

private:
    std::promise<void> release_;
};
