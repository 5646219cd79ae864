#include "pageprogrampool.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QPointer>
#include <QProcess>
#include <QStandardPaths>
#include <QTimer>

#include <dlfcn.h>

namespace {

constexpr int NextMs = 50;

// Beside the program or this library, or in the folder for programs next to the library's.
QString programFile()
{
    Dl_info library;
    dladdr(reinterpret_cast<const void *>(&programFile), &library);
    const QString libraryFolder = QFileInfo(QFile::decodeName(library.dli_fname)).absolutePath();
    return QStandardPaths::findExecutable(QStringLiteral("quarnel-pages"),
        {QCoreApplication::applicationDirPath(), libraryFolder, libraryFolder + QStringLiteral("/../bin")});
}

// Parent of all programs. None can be cleaned up once there is no application object.
QObject *programs()
{
    static QPointer<QObject> all;
    if (!all) {
        all = new QObject;
        qAddPostRoutine([] {
            for (QProcess *program : all->findChildren<QProcess *>()) {
                program->kill();
                program->waitForFinished();
            }
            delete all;
        });
    }
    return all;
}

QPointer<QProcess> waiting;

} // namespace

void PageProgramPool::prepare()
{
    if (waiting && waiting->state() != QProcess::NotRunning)
        return;
    delete waiting;
    static const QString file = programFile();
    waiting = new QProcess(programs());
    waiting->setProcessChannelMode(QProcess::ForwardedErrorChannel);
    waiting->start(file, QStringList());
}

QProcess *PageProgramPool::take()
{
    prepare();
    QProcess *program = waiting;
    waiting.clear();
    QTimer::singleShot(NextMs, programs(), &PageProgramPool::prepare); // not while this one is awaited
    return program;
}

void PageProgramPool::end(QProcess *program)
{
    program->disconnect();
    if (program->state() == QProcess::NotRunning) {
        program->deleteLater();
        return;
    }
    QObject::connect(program, QOverload<int, QProcess::ExitStatus>::of(&QProcess::finished), program,
        &QObject::deleteLater);
    program->kill();
}
