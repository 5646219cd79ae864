#include "twomembers.h"

#include <KvoBase/kvosettings.h>
#include <mole/molename.h>

#include <QTimer>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr int LongestReplyMs = 120000;
constexpr int LastErrors = 10; // lines

const QString Bare = MOLE::antCaveName(QStringLiteral("bare"));
const QString Reply = MOLE::antCaveName(QStringLiteral("reply"));

SignalListener<MoleAntMoveItem> onMessage(const QString &name, std::function<void(const QString &)> callback)
{
    return {[name = name.toStdString(), callback = std::move(callback)](
                const std::shared_ptr<MoleAntMoveItem> &item) {
                if (item->getBody()->name == name)
                    callback(QString::fromStdString(item->getBody()->datas.front()));
            },
        qApp};
}

} // namespace

ClassroomSession memberOf(const QString &room, bool leads)
{
    ClassroomSession session;
    session.room = room;
    session.userId = leads ? 7 : 8;
    session.role = leads ? ClassroomSession::Teacher : ClassroomSession::Student;
    return session;
}

void useCloud(const QString &address)
{
    for (const char *server : {"Server/Web", "Server/Api"})
        KvoSettings::instance()->setSetting(QLatin1String(server), address, false);
}

void hideLog()
{
    qInstallMessageHandler([](QtMsgType type, const QMessageLogContext &, const QString &text) {
        if (type == QtFatalMsg)
            std::fprintf(stderr, "%s\n", qPrintable(text));
    });
}

void wait(int ms)
{
    QEventLoop waiting;
    QTimer::singleShot(ms, &waiting, &QEventLoop::quit);
    waiting.exec();
}

Follower::Follower(const QStringList &arguments)
    : m_replies(onMessage(Reply, [this](const QString &) { m_waiting.quit(); }))
{
    // Else the class doesn't pass its replies on.
    Model::getInstance()->getCommandUserSettings()->setAuthorized(memberOf({}, false).userId, true);
    if (m_errors.open())
        m_process.setStandardErrorFile(m_errors.fileName());
    QObject::connect(&m_process, &QProcess::errorOccurred, [this] { giveUp("has gone"); });
    QObject::connect(
        &m_process, QOverload<int, QProcess::ExitStatus>::of(&QProcess::finished), [this](int code) {
            if (code != 0)
                giveUp("has ended");
        });
    m_process.start(
        QCoreApplication::applicationFilePath(), QStringList{QStringLiteral("--follow")} + arguments);
}

Follower::~Follower()
{
    m_process.waitForFinished();
}

void Follower::waitForReply()
{
    QTimer patience;
    QObject::connect(&patience, &QTimer::timeout, [this] { giveUp("doesn't answer"); });
    patience.start(LongestReplyMs);
    m_waiting.exec();
}

void Follower::giveUp(const char *reason)
{
    const QByteArrayList errors = m_errors.readAll().trimmed().split('\n');
    std::fprintf(stderr, "The member that follows %s:\n%s\n", reason,
        errors.mid(errors.size() - LastErrors).join('\n').constData());
    m_errors.remove();
    std::exit(1);
}

void sendBare(const QByteArray &data)
{
    Model::getInstance()->requestAntMove(Bare, data);
}

SignalListener<MoleAntMoveItem> onBare(std::function<void(const QString &)> callback)
{
    return onMessage(Bare, std::move(callback));
}

void reply()
{
    Model::getInstance()->requestAntMove(Reply, "x");
}
