#include "options.h"

#include <hostresources.h>
#include <shell/classroomwindow.h>
#include <shell/pluginhost.h>
#include <shell/shellstyle.h>

#include <ExtensionHost/extension.h>
#include <KvoUtils/iclouddiskmgr.h>

#include <QApplication>
#include <QMessageBox>
#include <QProcess>
#include <QScreen>

#include <vector>

namespace {

// Side by side: the teacher takes the larger part, students share the rest.
QRect placeFor(int seat, const QRect &room)
{
    constexpr int Gap = 8;
    const int teacherWidth = qMin(room.width() * 3 / 5, 1280);
    const int teacherHeight = qMin(room.height() - 40, teacherWidth * 3 / 4);
    if (seat == 0)
        return QRect(room.left(), room.top() + 32, teacherWidth, teacherHeight);

    const int width = qMax(640, room.width() - teacherWidth - Gap);
    const int offset = (seat - 1) % 5 * 40;
    return QRect(room.right() - width + 1 - offset, room.top() + 32 + offset, width, width * 3 / 4);
}

// The students that this teacher started. They go with him.
class Students final
{
public:
    explicit Students(const Options &options)
        : m_options(options)
    { }

    ~Students()
    {
        for (const auto &process : m_processes) {
            process->terminate();
            if (!process->waitForFinished(3000))
                process->kill();
        }
    }

    void startOne()
    {
        auto process = std::make_unique<QProcess>();
        process->setProcessChannelMode(QProcess::ForwardedChannels);
        process->start(
            QCoreApplication::applicationFilePath(), m_options.forStudent(int(m_processes.size()) + 1));
        m_processes.push_back(std::move(process));
    }

private:
    const Options m_options;
    std::vector<std::unique_ptr<QProcess>> m_processes;
};

} // namespace

int main(int argc, char *argv[])
{
    QCoreApplication::setAttribute(Qt::AA_EnableHighDpiScaling);
    QCoreApplication::setAttribute(Qt::AA_UseHighDpiPixmaps);
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts); // for plugins with an embedded browser
    QApplication application(argc, argv);
    QApplication::setApplicationName(QStringLiteral("classroom"));
    QApplication::setQuitOnLastWindowClosed(false); // plugins open and close windows of their own
    const Options options = Options::fromCommandLine();
    installHostTexts();
    ShellStyle::apply(application);

    // Plugins look for it while they load.
    ICloudDiskMgr cloudDisk;
    Extension::instance()->addObject(&cloudDisk);

    const QString problem = PluginHost::load(options.pluginPath);
    if (!problem.isEmpty()) {
        qCritical("%s", qPrintable(problem));
        QMessageBox::critical(nullptr, qtTrId("ID_Desktop_CannotStart"), problem);
        return 1;
    }

    ClassroomWindow window(options.session);
    QObject::connect(&window, &ClassroomWindow::closed, &application, &QCoreApplication::quit);
    window.setGeometry(placeFor(options.seat, window.screen()->availableGeometry()));
    window.show();
    window.joinClass();

    Students students(options);
    QObject::connect(
        &window, &ClassroomWindow::studentRequested, &window, [&students] { students.startOne(); });
    if (options.seat == 0) {
        for (int i = 0; i < options.students; ++i)
            students.startOne();
    }
    return QApplication::exec();
}
