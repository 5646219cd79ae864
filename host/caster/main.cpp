/*
 * Starts the program: it sets up the application, reads the options, and opens the window with
 * them as its first values. With a code the cast begins without a click.
 */
#include "casterwindow.h"

#include <hostresources.h>

#include <QApplication>
#include <QCommandLineParser>
#include <QSysInfo>

int main(int argc, char *argv[])
{
    QCoreApplication::setApplicationName(QStringLiteral("caster"));
    // Qt heeds this attribute only if it is set before the application object is made.
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    // Before the window is built, since its constructor measures the font and looks up its texts.
    QApplication::setFont(QFont(QStringLiteral("Inter"))); // as in the class
    installHostTexts();

    const QCommandLineOption code(QStringLiteral("code"),
        QStringLiteral("The code that the casting window shows. Casts at once."), QStringLiteral("code"));
    const QCommandLineOption to(QStringLiteral("to"),
        QStringLiteral("The computer of the class: an address, or what its QR code says."),
        QStringLiteral("address"));
    const QCommandLineOption name(QStringLiteral("device"), QStringLiteral("Name of the device."),
        QStringLiteral("name"), QSysInfo::machineHostName());
    const QCommandLineOption type(QStringLiteral("type"),
        QStringLiteral("What kind of device: 0 the client's app, 1 an Apple device, 2 a video app."),
        QStringLiteral("number"), QStringLiteral("0"));
    const QCommandLineOption screen(
        QStringLiteral("screen"), QStringLiteral("Cast the whole screen, in place of a sample page."));
    const QCommandLineOption sound(QStringLiteral("sound"), QStringLiteral("Play a tune with it."));
    QCommandLineParser parser;
    parser.setApplicationDescription(QStringLiteral("Casts a screen into a class."));
    parser.addHelpOption();
    parser.addOptions({code, to, name, type, screen, sound});
    // Ends the program itself after --help or an unknown option.
    parser.process(application);

    // In the order of the fields of Wishes, which differs from that of the options. The type has
    // to be an index of the window's box and colours: 5 becomes 2, -1 becomes 0, and so does text
    // that is no number.
    CasterWindow window({parser.value(to), parser.value(code), parser.value(name),
        qBound(0, parser.value(type).toInt(), 2), parser.isSet(screen), parser.isSet(sound)});
    window.show();
    if (parser.isSet(code))
        window.cast();
    return QApplication::exec();
}
