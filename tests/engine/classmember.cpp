/*
 * Runs a member program as a child process and talks to it in lines. ask writes a command and
 * waits for its answer, while readLines sorts what comes back into answers, the mark that the
 * member has caught up and everything else that it says. Waiting lets events be handled, so lines
 * go on arriving meanwhile. join and reach are built on ask, and the destructor ends the program
 * by closing its input.
 */
#include "classmember.h"

#include <QTest>

#include <csignal>

ClassMember::ClassMember()
{
    m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    QObject::connect(&m_process, &QProcess::readyReadStandardOutput, &m_process, [this] { readLines(); });
    m_process.start(QStringLiteral(MEMBER_PROGRAM), QStringList());
}

ClassMember::ClassMember(const QString &room, quint64 uid, ClassroomSession::Role role, uchar clientId)
    : ClassMember()
{
    join(room, uid, role, clientId);
}

ClassMember::~ClassMember()
{
    m_process.closeWriteChannel();
    if (m_process.state() != QProcess::NotRunning && !m_process.waitForFinished(Patience))
        QTest::qFail("A member does not end", __FILE__, __LINE__);
    else if (!m_isKilled && (m_process.exitStatus() != QProcess::NormalExit || m_process.exitCode() != 0))
        QTest::qFail("A member has ended badly", __FILE__, __LINE__);
}

// Back when the class knows him.
void ClassMember::join(const QString &room, quint64 uid, ClassroomSession::Role role, uchar clientId)
{
    ask(QStringLiteral("join %1 %2 %3 %4")
            .arg(QString::fromLatin1(room.toUtf8().toHex()))
            .arg(uid)
            .arg(role)
            .arg(clientId));
    QVERIFY(says(QStringLiteral("online %1").arg(uid)));
}

QString ClassMember::ask(const QString &command)
{
    m_process.write(command.toUtf8() + '\n');
    if (!waitForEvent([this] { return !m_answers.isEmpty(); })) {
        QTest::qFail(qPrintable("No answer to " + command), __FILE__, __LINE__);
        return {};
    }
    return m_answers.takeFirst();
}

bool ClassMember::says(const QString &line)
{
    return waitForEvent([&] { return m_lines.contains(line); });
}

QStringList ClassMember::said(const QString &beginning) const
{
    QStringList lines;
    for (const QString &line : m_lines) {
        if (line.startsWith(beginning))
            lines.append(line);
    }
    return lines;
}

void ClassMember::reach(ClassMember &other)
{
    for (ClassMember *member : {this, &other}) {
        // The flag is lowered before the command goes out, as the mark may arrive together with
        // the answer. This member goes first, so that the relay has all of his words before the
        // other one asks.
        member->m_hasCaughtUp = false;
        member->ask(QStringLiteral("catchup"));
        QVERIFY(waitForEvent([&] { return member->m_hasCaughtUp; }));
    }
}

void ClassMember::kill()
{
    // Set first, so that the destructor doesn't take this end for a bad one.
    m_isKilled = true;
    m_process.kill();
    m_process.waitForFinished();
}

void ClassMember::suspend(bool suspended)
{
    ::kill(pid_t(m_process.processId()), suspended ? SIGSTOP : SIGCONT);
}

void ClassMember::readLines()
{
    while (m_process.canReadLine()) {
        // chopped(1) takes off the line feed, which canReadLine has made sure of.
        const QString line = QString::fromUtf8(m_process.readLine()).chopped(1);
        if (line.startsWith(QLatin1String("= ")))
            m_answers.append(line.mid(2));
        else if (line == QLatin1String("caught up"))
            m_hasCaughtUp = true;
        else
            m_lines.append(line);
    }
}
