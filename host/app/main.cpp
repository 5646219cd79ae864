#include "quitsignals.h"
#include "students.h"

#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <LinkEngine/model.h>

#include <QApplication>
#include <QMessageBox>
#include <QScreen>
#include <QTimer>

namespace {

// Saves a picture of the screen once the class has so many members and is at rest, and ends the program.
void takePicture(const QString &path, size_t members)
{
    auto *timer = new QTimer(qApp);
    QObject::connect(timer, &QTimer::timeout, timer, [path, members, settled = 0, waited = 0]() mutable {
        settled = Model::getInstance()->getOnlinePersons().size() >= members ? settled + 1 : 0;
        if (settled < 3 && ++waited < 60)
            return;

        const bool saved = QGuiApplication::primaryScreen()->grabWindow(0).save(path);
        if (!saved)
            qCritical("The picture %s cannot be written", qPrintable(path));
        QCoreApplication::exit(saved && settled ? 0 : 1);
    });
    timer->start(500);
}

} // namespace

int main(int argc, char *argv[])
{
    Client::prepareApplication();
    QApplication application(argc, argv);
    quitOnSignals();
    const Options options = Options::fromCommandLine();

    Client client(application, options);
    const QString problem = client.start();
    if (!problem.isEmpty()) {
        qCritical("%s", qPrintable(problem));
        if (options.picturePath.isEmpty())
            QMessageBox::critical(nullptr, qtTrId("ID_Desktop_CannotStart"), problem);
        return 1;
    }

    Students students([&](int number) { return options.forStudent(number, client.cloudAddress()); });
    QObject::connect(&client.window(), &ClassroomWindow::closed, &application, &QCoreApplication::quit);
    QObject::connect(&client.window(), &ClassroomWindow::studentRequested, &application,
        [&students] { students.startOne(); });
    if (options.seat == 0) {
        for (int i = 0; i < options.students; ++i)
            students.startOne();
    }
    if (!options.picturePath.isEmpty())
        takePicture(options.picturePath, size_t(options.students) + 1);
    return QApplication::exec();
}
