// Watches a member's live screen: "livewatcher ROOM UID OTHERS". Writes the colour in the middle of each
// picture, with its time. OTHERS more members watch the same and throw it away.

#include <KvoCamera/kvolivescreen.h>
#include <KvoCamera/kvolivescreenmonitor.h>
#include <KvoCoreEngine/coreengine.h>
#include <LinkEngine/classroomlink.h>
#include <LinkEngine/model.h>

#include <QColor>
#include <QCoreApplication>
#include <QDateTime>
#include <QSocketNotifier>

#include <iostream>

int main(int argc, char *argv[])
{
    const QCoreApplication application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments();
    const quint64 shown = arguments.at(2).toULongLong();
    ClassroomSession session;
    session.room = arguments.at(1);
    session.userId = quint64(QCoreApplication::applicationPid());
    KvoEngine::CoreEngine::instance()->signIn({session.userId, "Watcher", {}});
    Model::join(session);

    KvoLiveScreenMonitor monitor(shown, 16, false);
    QObject::connect(&monitor, &KvoLiveScreenMonitor::imageReady, [](const QImage &image) {
        const QColor colour = image.pixelColor(image.rect().center());
        std::cout << QDateTime::currentMSecsSinceEpoch() << ' ' << colour.name().toStdString() << std::endl;
    });

    std::vector<std::unique_ptr<ClassroomLink>> others;
    for (int i = 0; i < arguments.at(3).toInt(); ++i) {
        session.userId += 1000000;
        others.push_back(std::make_unique<ClassroomLink>(session));
        others.back()->send(
            {Message::WatchStream, QByteArray::number(shown) + '/' + KvoLiveScreen::streamOf(16)});
    }

    QSocketNotifier end(0, QSocketNotifier::Read); // who started it has gone
    QObject::connect(&end, &QSocketNotifier::activated, &application, &QCoreApplication::quit);
    const int code = QCoreApplication::exec();
    others.clear();
    Model::leave();
    return code;
}
