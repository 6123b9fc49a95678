// The whole runtime on a screen that only Qt sees, with settings and files of its own, and a user who answers
// its dialogs.
#pragma once

#include "device/program/device_application.h"
#include "platform/base/files/files.h"
#include "platform/ui/window/rhythm.h"
#include "platform/ui/window/testinput.h"
#include "tests/places.h"

#include <QAbstractButton>
#include <QApplication>
#include <QDialogButtonBox>
#include <QLineEdit>
#include <QMessageBox>
#include <QTest>
#include <filesystem>
#include <gtest/gtest.h>

// For as long as it lives.
class Variable {
public:
    Variable(const char* name, const std::string& value) : name_(name), before_(qgetenv(name)) {
        qputenv(name, value.c_str());
    }
    ~Variable() { before_.isEmpty() ? qunsetenv(name_) : qputenv(name_, before_); }

private:
    const char* name_;
    QByteArray before_;
};

class DeviceTest : public ::testing::Test {
protected:
    using Answer = std::function<void(QWidget& dialog)>;

    DeviceTest() {
        options.workFolder = Path("data");
        options.programFolder = BuildPath("device_folder");
        user_.callOnTimeout([this] { LookAtScreen(); });
        user_.start(2);
    }
    void TearDown() override {
        EXPECT_EQ(complaints, "");
        EXPECT_TRUE(answers.empty()) << "a dialog has not come";
        plat::SetSettleCheck({});
        device.reset();
        plat::Settle();
    }

    std::string Path(const std::string& name) const { return folder.Name() + '/' + name; }
    std::string Write(const std::string& name, const std::string& text) const {
        std::filesystem::create_directories(std::filesystem::path(Path(name)).parent_path());
        EXPECT_FALSE(plat::WriteFile(Path(name), text));
        return Path(name);
    }

    // A new runtime, which may still be at work.
    void Launch(const std::string& url) {
        device.reset();
        options.url = url;
        exitCode.reset();
        device = std::make_unique<DeviceApplication>(options);
        device->onEnded = [this](int code) { exitCode = code; };
        device->Context().printOutput = [this](std::string_view line) {
            const std::lock_guard guard(mutex_);
            printed_.append(printed_.empty() ? "" : "|").append(line);
        };
        plat::SetSettleCheck([this] { return device->Shell().IsIdle(); });
        device->Start();
    }

    // All of these give what scripts have printed meanwhile.
    std::string Start(const std::string& url) { return Launch(url), Settle(); }
    std::string StartSource(const std::string& source) { return Start(Write("start.ozr", source)); }
    std::string Run(const std::string& source) { return device->Context().RunSource(source, {}), Settle(); }
    std::string Settle() {
        EXPECT_TRUE(plat::Settle(patience));
        return Printed();
    }
    std::string AwaitPrint() {
        std::string text;
        EXPECT_TRUE(QTest::qWaitFor([&] { return !(text += Printed()).empty(); }, patience));
        return text;
    }
    std::string Printed() {
        const std::lock_guard guard(mutex_);
        return std::exchange(printed_, {});
    }
    // Set and number of the error that the statement raises.
    static std::string Try(const std::string& statement) {
        return "try { " + statement + "; } catch (e) { print(e.method, e.code); }\n";
    }

    // A person reads before he answers.
    static Answer Press(Qt::Key key) {
        return [key](QWidget& dialog) {
            dialog.setProperty("ignored", true);
            QTest::qWait(plat::gapInTyping + 50);
            dialog.setProperty("ignored", false);
            QTest::keyClick(&dialog, key);
        };
    }
    static Answer Agree() {
        return [](QWidget& dialog) {
            auto& buttons = *dialog.findChild<QDialogButtonBox*>();
            for (QAbstractButton* each : buttons.buttons())
                for (const auto role : {QDialogButtonBox::AcceptRole, QDialogButtonBox::YesRole})
                    if (buttons.buttonRole(each) == role) return each->click();
        };
    }
    // Into its first fields, then Enter in the last of them.
    static Answer Fill(QStringList texts) {
        return [texts](QWidget& dialog) {
            for (int i = 0; i < texts.size(); i++) {
                QLineEdit* field = dialog.findChildren<QLineEdit*>().at(i);
                field->setFocus();
                field->setText(texts[i]);
            }
            Press(Qt::Key_Return)(dialog);
        };
    }

    static constexpr int patience = 60000;
    plat::TempFolder folder;
    const Variable settingsFolder{"YOX_SETTINGS_FOLDER", folder.Name()};
    StartOptions options;
    std::deque<Answer> answers; // each is used when a dialog is on top
    std::string complaints;     // texts of the dialogs that found no answer; they are closed
    std::optional<int> exitCode;
    std::unique_ptr<DeviceApplication> device;

private:
    // An answer can open the next box, and is then still running while that wants its own.
    void LookAtScreen() {
        QTimer::singleShot(0, &user_, [this] {
            QWidget* dialog = QApplication::activeModalWidget();
            if (!dialog || !dialog->isVisible() || dialog->property("ignored").toBool()) return;
            auto* box = qobject_cast<QMessageBox*>(dialog);
            if (answers.empty()) {
                complaints += (box ? box->text() : dialog->windowTitle()).toStdString();
                return void(dialog->close());
            }
            const Answer answer = std::move(answers.front());
            answers.pop_front();
            answer(*dialog);
        });
    }

    QTimer user_;
    std::mutex mutex_;
    std::string printed_;
};
