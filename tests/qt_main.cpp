// Runs the tests of a room that needs Qt.
#include <QApplication>
#include <QTemporaryDir>
#include <gtest/gtest.h>

static QtMessageHandler printMessage;

// A screen that only Qt sees says so at each window, and would drown what matters.
static void PrintMessage(QtMsgType type, const QMessageLogContext& place, const QString& text) {
    if (!text.startsWith("This plugin does not support ")) printMessage(type, place, text);
}

// What newer font libraries never free.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig";
}

int main(int argc, char** argv) {
    qputenv("QT_ENABLE_HIGHDPI_SCALING", "0");
    qputenv("CUPS_SERVER", "/none"); // tests print on nobody's paper
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    const QTemporaryDir settings; // never the user's own
    if (qEnvironmentVariableIsEmpty("YOX_SETTINGS_FOLDER"))
        qputenv("YOX_SETTINGS_FOLDER", settings.path().toUtf8());
    printMessage = qInstallMessageHandler(PrintMessage);
    ::testing::InitGoogleTest(&argc, argv);
    QApplication application(argc, argv);
    QApplication::setCursorFlashTime(0); // a blinking caret would make pictures differ
    return RUN_ALL_TESTS();
}
