/*
 * Keeps one document program started ahead, so that take() can hand over a process that is already
 * under way. prepare() replaces a waiting process that is missing or has ended, take() empties the
 * place and orders a successor a little later, and end() kills a process without blocking.
 */
#include "pageprogrampool.h"

#include <KvoCommon/documentpages.h>

#include <QCoreApplication>
#include <QPointer>
#include <QTimer>

namespace {

constexpr int NextMs = 50;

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
    waiting = new QProcess(programs());
    waiting->setProcessChannelMode(QProcess::ForwardedErrorChannel);
    waiting->start(DocumentPages::program(), QStringList());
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
    // Must come before the connection below, which it would remove as well. The former user hears
    // nothing of the end.
    program->disconnect();
    // A process that has already ended emits no finished() any more, so its deletion is ordered
    // directly.
    if (program->state() == QProcess::NotRunning) {
        program->deleteLater();
        return;
    }
    QObject::connect(program, QOverload<int, QProcess::ExitStatus>::of(&QProcess::finished), program,
        &QObject::deleteLater);
    program->kill();
}
