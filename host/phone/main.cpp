// Stands for the program that phones mirror their screen to: a while after it has started, a sample phone
// does.
//
//     CastReceiverServer -p PORT -f PICTURES_A_SECOND -n NAME
//
// With QUARNEL_PHONE set, the phone is whoever listens at that local socket: his bytes go to the window as
// they are.

#include "phoneconnection.h"
#include "samplephone.h"

#include <QCommandLineParser>
#include <QGuiApplication>
#include <QLocalSocket>
#include <QTimer>

namespace {

constexpr int FindingMs = 4000; // what a user needs to choose the receiver on his phone

} // namespace

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen"); // it has no window
    QGuiApplication application(argc, argv);
    QCommandLineParser parser;
    const QCommandLineOption port(QStringLiteral("p"), QString(), QStringLiteral("port"));
    const QCommandLineOption rate(
        QStringLiteral("f"), QString(), QStringLiteral("rate"), QStringLiteral("15"));
    const QCommandLineOption name(QStringLiteral("n"), QString(), QStringLiteral("name"));
    parser.addOptions({port, rate, name});
    parser.process(application);

    PhoneConnection window(parser.value(port).toUShort(), &application);
    QObject::connect(window.socket(), &QTcpSocket::disconnected, &application, &QCoreApplication::quit);
    QObject::connect(window.socket(), &QTcpSocket::errorOccurred, &application, &QCoreApplication::quit);

    const QString remote = qEnvironmentVariable("QUARNEL_PHONE");
    if (!remote.isEmpty()) {
        auto *phone = new QLocalSocket(&application);
        QObject::connect(phone, &QLocalSocket::readyRead, window.socket(),
            [phone, socket = window.socket()] { socket->write(phone->readAll()); });
        QObject::connect(phone, &QLocalSocket::disconnected, &application, &QCoreApplication::quit);
        phone->connectToServer(remote);
        return application.exec();
    }

    SamplePhone phone(parser.value(name));
    QTimer pictures, sound;
    QImage last;
    QObject::connect(&pictures, &QTimer::timeout, &application, [&] {
        const QImage picture = phone.picture();
        if (picture != last && window.socket()->bytesToWrite() == 0)
            window.sendPicture(last = picture);
    });
    QObject::connect(&sound, &QTimer::timeout, &application, [&] { window.sendSound(phone.nextSound()); });
    QTimer::singleShot(FindingMs, &application, [&] {
        window.start();
        pictures.start(1000 / qBound(1, parser.value(rate).toInt(), 60));
        sound.start(SamplePhone::TickMs);
    });
    return application.exec();
}
