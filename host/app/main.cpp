#include "picturetaker.h"
#include "quitsignals.h"
#include "students.h"

#include <KvoBasicWidgets/kvomessagebox.h>
#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <QApplication>
#include <QLoggingCategory>

#include <memory>

int main(int argc, char *argv[])
{
    Client::prepareApplication();
    QApplication application(argc, argv);
    quitOnSignals();
    const Options options = Options::fromCommandLine();
    if (!options.printsRecords)
        QLoggingCategory::setFilterRules(QStringLiteral("default.debug=false\ndefault.info=false"));

    Client client(application, options);
    const QString problem = client.start();
    if (!problem.isEmpty()) {
        qCritical("%s", qPrintable(problem));
        if (options.picturePath.isEmpty())
            KvoMessageBox(nullptr, KvoMessageBox::Classroom, qtTrId("ID_Desktop_CannotStart"), problem,
                QMessageBox::Ok, QMessageBox::Ok)
                .exec();
        return 1;
    }

    Students students([&](int number) { return options.forStudent(number); });
    // Boards outside the class may have something to save: the program ends with the last window.
    QObject::connect(&client.window(), &ClassroomWindow::closed, &application, [&client] {
        QApplication::setQuitOnLastWindowClosed(true);
        client.window().leaveClass();
        QApplication::closeAllWindows();
    });
    QObject::connect(&client.window(), &ClassroomWindow::studentRequested, &application,
        [&students] { students.startOne(); });
    if (options.seat == 0) {
        for (int i = 0; i < options.students; ++i)
            students.startOne();
    }
    std::unique_ptr<PictureTaker> pictureTaker;
    if (!options.picturePath.isEmpty())
        pictureTaker
            = std::make_unique<PictureTaker>(client.window(), options.picturePath, options.students + 1);
    return QApplication::exec();
}
