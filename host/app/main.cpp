#include "picturetaker.h"
#include "quitsignals.h"
#include "students.h"

#include <KvoBase/programlock.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoCamera/mediaengine.h>
#include <KvoHomework/lmsbridge.h>
#include <LinkEngine/classroomlink.h>
#include <LinkEngine/model.h>
#include <shell/classroomwindow.h>
#include <shell/client.h>

#include <QApplication>
#include <QDeadlineTimer>
#include <QDialog>
#include <QEventLoop>
#include <QFile>
#include <QLoggingCategory>
#include <QPointer>
#include <QThreadPool>
#include <QTimer>
#include <QWindow>

#include <algorithm>
#include <climits>
#include <cstdio>
#include <memory>

#include <unistd.h>

// Each may ask its user first, and goes once his work is saved. What he is being asked already stays.
static void closeAllWindows()
{
    // Homework stands before all others: they close once it has gone.
    QWidget *front = QApplication::activeModalWidget();
    if (front && !qobject_cast<QDialog *>(front)) {
        QObject::connect(front, &QObject::destroyed, qApp, closeAllWindows, Qt::QueuedConnection);
        front->close();
        return;
    }

    QVector<QPointer<QWindow>> windows;
    for (QWindow *window : QGuiApplication::topLevelWindows())
        windows.append(window);
    for (const QPointer<QWindow> &window : qAsConst(windows)) {
        if (window && window->isVisible() && window->modality() == Qt::NonModal)
            window->close();
    }
}

// Pages have just been given what was saved for them, and hand it in. Where their service is away, this
// computer keeps it.
static void letPagesFinish()
{
    constexpr int LookMs = 100;
    constexpr int LongMs = 3000;
    QEventLoop waiting;
    QTimer look;
    QObject::connect(&look, &QTimer::timeout, &waiting, [&waiting, end = QDeadlineTimer(LongMs)] {
        if (!LMSBridge::areSending() || end.hasExpired())
            waiting.quit();
    });
    look.start(LookMs);
    waiting.exec();
}

// In place of advice to install the application again.
static void explainMissingDisplay(QtMsgType type, const QMessageLogContext &, const QString &text)
{
    if (type != QtFatalMsg)
        return;
    fprintf(stderr,
        "The class has no display for its windows: \"%s\" can't be reached, or doesn't let you in.\n"
        "Run this in a terminal of a desktop, or let it save a picture of the class:\n"
        "  scripts/run --picture class.png\n(%s)\n",
        qgetenv("DISPLAY").constData(), qPrintable(text.section(QLatin1Char('.'), 0, 0)));
    _exit(1);
}

// Two programs with the number of one would throw each other out of the class: the second one is his next
// client.
static std::unique_ptr<ProgramLock> takeClientId(ClassroomSession &session)
{
    for (;; ++session.clientId) {
        auto lock = std::make_unique<ProgramLock>(QStringLiteral("%1-%2-%3.client")
                                                      .arg(ClassroomLink::addressOf(session.room))
                                                      .arg(session.userId)
                                                      .arg(session.clientId));
        if (!lock->isTaken() || session.clientId == UCHAR_MAX)
            return lock;
    }
}

int main(int argc, char *argv[])
{
    Client::prepareApplication();
    const auto asksForHelp = [](const char *argument) { return QByteArray(argument).startsWith("--help"); };
    if (std::any_of(argv + 1, argv + argc, asksForHelp)) {
        const QCoreApplication withoutDisplay(argc, argv);
        Options::fromCommandLine(); // prints it and ends the program
    }
    const QtMessageHandler usual = qInstallMessageHandler(explainMissingDisplay);
    QApplication application(argc, argv);
    qInstallMessageHandler(usual);
    catchQuitSignals();
    Options options = Options::fromCommandLine();
    const std::unique_ptr<ProgramLock> clientLock = takeClientId(options.session);
    if (!options.printsRecords)
        QLoggingCategory::setFilterRules(QStringLiteral("default.debug=false\ndefault.info=false"));

    const bool isNewClass = !QFile::exists(ClassroomLink::addressOf(options.session.room));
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

    ClassroomWindow &window = client.window();
    onQuitSignal([&window](bool isUsersWish) {
        if (!window.isVisible()) {
            closeAllWindows();
            return false;
        }
        if (isUsersWish && window.isAskingToLeave())
            return true; // he may go on
        // Asked before it closes: a window that is closing can't be closed by the next signal.
        const bool goesOn = isUsersWish && !window.mayLeave();
        if (!goesOn)
            window.close();
        return goesOn;
    });
    // Boards outside the class may have something to save: the program ends with the last window.
    QObject::connect(&window, &ClassroomWindow::closed, &application, [&window] {
        QApplication::setQuitOnLastWindowClosed(true);
        window.leaveClass();
        // Others may ask their users first, and what was open in the class is to be gone by then.
        QMetaObject::invokeMethod(qApp, closeAllWindows, Qt::QueuedConnection);
    });

    Students students([&](int number) { return options.forStudent(number); });
    QObject::connect(
        &window, &ClassroomWindow::studentRequested, &application, [&students] { students.startOne(); });
    if (options.seat == 0 && isNewClass) {
        students.startFirst(options.students);
    } else if (options.seat == 0) {
        // Some may still be there: the class tells a new member of the others first.
        auto *arrival = new QObject(&application);
        QObject::connect(
            Model::getInstance(), &Model::onlineStateChanged, arrival, [&, arrival](quint64 uid) {
                const QPointer<Model> model = Model::getInstance();
                if (uid != Model::getLocalUserId() || !model->isOnline(uid, model->getClientID()))
                    return; // his other window is there already
                arrival->deleteLater();
                students.startFirst(options.students);
            });
    }
    std::unique_ptr<PictureTaker> pictureTaker;
    if (!options.picturePath.isEmpty())
        pictureTaker = std::make_unique<PictureTaker>(window, options.picturePath, options.students + 1);
    constexpr int QuietMs = 2000; // the class shows by then
    QTimer::singleShot(
        QuietMs, &application, [] { QThreadPool::globalInstance()->start(MediaEngine::loadLibrary); });
    const int result = QApplication::exec();
    letPagesFinish();
    if (pictureTaker)
        students.end(); // their display goes, too
    return result;
}
