/*
 * Runs a member program as a child process and talks to it in lines of JSON. send() writes a
 * command with a fresh id to its standard input, readReplies() collects what comes back under that
 * id in m_replies, and waitFor() watches there for the wanted key. ask() waits for "answer" and
 * tell() for "taken". Replies arrive by a signal, so they come in only while the caller waits in a
 * way that lets events run. FirstWindow adds the id of the member's first window to such commands.
 */
#include "testmember.h"

#include "pictures.h"

#include <cloud/cloudserver.h>

#include <QCoreApplication>
#include <QJsonDocument>
#include <QTest>

#include <csignal>
#include <cstdio>
#include <cstdlib>

namespace {

// QTest names a function only while one runs, so this is false in a program that doesn't use
// QTest.
bool isTesting()
{
    return QTest::currentTestFunction() != nullptr;
}

void fail(const QString &text)
{
    // qFail() notes the failure and returns. The caller goes on, with an undefined value or an
    // empty object.
    if (isTesting()) {
        QTest::qFail(qPrintable(text), __FILE__, __LINE__);
        return;
    }
    std::fprintf(stderr, "%s\n", qPrintable(text)); // a benchmark, which would wait for the member
    std::exit(1);
}

} // namespace

TestMember::TestMember(int seat, const CloudServer &cloud, const QStringList &moreArguments)
    : m_seat(quint64(seat))
{
    QObject::connect(&m_process, &QProcess::readyReadStandardOutput, &m_process, [this] { readReplies(); });
    QObject::connect(
        &m_process, QOverload<int, QProcess::ExitStatus>::of(&QProcess::finished), &m_process, [this] {
            // A test hears of an early end from its next command or from the destructor.
            if (!isTesting())
                checkEnd();
        });
    // Standard output carries only replies, so messages take the other channel, straight to the
    // console.
    m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    m_process.start(QStringLiteral(MEMBER_PROGRAM),
        QStringList{QStringLiteral("--student=%1").arg(seat), QStringLiteral("--students=0"),
            QStringLiteral("--room=") + room(), QStringLiteral("--cloud=") + cloud.address()}
            + moreArguments);
}

TestMember::~TestMember()
{
    m_process.closeWriteChannel(); // asks it to end
    // waitForFinished() also returns false for a program that has ended already, so the state is
    // asked first.
    if (m_process.state() != QProcess::NotRunning && !m_process.waitForFinished(Patience)) {
        fail(QStringLiteral("the member in seat %1 does not end").arg(m_seat));
        kill();
    }
    checkEnd();
}

void TestMember::checkEnd() const
{
    // A program that a signal ended has no normal exit. After kill() that is what was wanted.
    if (!m_isKilled && (m_process.exitStatus() != QProcess::NormalExit || m_process.exitCode() != 0))
        fail(QStringLiteral("the member in seat %1 has ended badly, with code %2")
                 .arg(m_seat)
                 .arg(m_process.exitCode()));
}

// Program id, function and row keep members of tests that run side by side apart. Outside a test
// function the two names are empty and the blanks go: "test 4711".
QString TestMember::room()
{
    // One for each row: a class keeps its open windows when all have left.
    return QStringLiteral("test %1 %2 %3")
        .arg(QCoreApplication::applicationPid())
        .arg(QLatin1String(QTest::currentTestFunction()), QString::fromUtf8(QTest::currentDataTag()))
        .trimmed();
}

QJsonValue TestMember::ask(const char *command, const QJsonObject &arguments)
{
    const int id = send(command, arguments);
    if (!waitFor(id, "answer", command))
        return QJsonValue(QJsonValue::Undefined);
    // Taken out, as nobody asks for it again. An entry that tell() waited for stays, and its
    // answer joins it later.
    return m_replies.take(id).value(QStringLiteral("answer"));
}

void TestMember::tell(const char *command, const QJsonObject &arguments)
{
    waitFor(send(command, arguments), "taken", command);
}

QJsonObject TestMember::window(const QString &fileId)
{
    const QJsonArray windows = ask("windows").toArray();
    for (const QJsonValue &window : windows) {
        if (window.toObject().value(QStringLiteral("id")) == fileId)
            return window.toObject();
    }
    return QJsonObject();
}

int TestMember::visiblePart(const QString &fileId)
{
    // Looks for the window first, so that a missing one gives 0 without a command that could fail
    // the test.
    return window(fileId).isEmpty() ? 0 : ask("visiblePart", {{"window", fileId}}).toInt();
}

QJsonValue TestMember::state(const char *key)
{
    return ask("state").toObject().value(QLatin1String(key));
}

void TestMember::suspend(bool suspended)
{
    ::kill(pid_t(m_process.processId()), suspended ? SIGSTOP : SIGCONT);
}

void TestMember::kill()
{
    // Set before the program dies: waitForFinished() emits finished(), and its handler may call
    // checkEnd().
    m_isKilled = true;
    m_process.kill();
    m_process.waitForFinished();
}

int TestMember::send(const char *command, const QJsonObject &arguments)
{
    QJsonObject line = arguments;
    // These two go in last and replace arguments of the same name. The first id is 1.
    line.insert(QStringLiteral("id"), ++m_lastId);
    line.insert(QStringLiteral("do"), QLatin1String(command));
    // Compact JSON has no line breaks, so the one added here ends the command.
    m_process.write(QJsonDocument(line).toJson(QJsonDocument::Compact) + '\n');
    return m_lastId;
}

bool TestMember::waitFor(int id, const char *key, const char *command)
{
    const QString error = QStringLiteral("error");
    // An error or the program's end stops the waiting too, or a crash would cost the whole time.
    const bool replied = waitUntil([&] {
        const QJsonObject reply = m_replies.value(id);
        return reply.contains(QLatin1String(key)) || reply.contains(error)
            || m_process.state() == QProcess::NotRunning;
    });
    const QJsonObject reply = m_replies.value(id);
    if (reply.contains(QLatin1String(key)))
        return true;

    const QString reason = reply.contains(error) ? reply.value(error).toString()
        : replied                                ? QStringLiteral("the program has ended")
                                                 : QStringLiteral("no reply");
    fail(QStringLiteral("\"%1\" of the member in seat %2: %3")
             .arg(QLatin1String(command))
             .arg(m_seat)
             .arg(reason));
    return false;
}

void TestMember::readReplies()
{
    while (m_process.canReadLine()) {
        const QJsonObject line = QJsonDocument::fromJson(m_process.readLine()).object();
        // One command may get "taken" and later "answer", so lines with the same id are merged.
        // What isn't JSON lands under id 0, which no command has.
        QJsonObject &reply = m_replies[line.value(QStringLiteral("id")).toInt()];
        for (auto it = line.constBegin(); it != line.constEnd(); ++it)
            reply.insert(it.key(), it.value());
    }
}

void TestMember::takePicture(const QString &name)
{
    const QString file = Pictures::path(name);
    if (!file.isEmpty())
        ask("picture", {{"file", file}});
}

// --- His first window

void letWrite(TestMember &teacher, TestMember &student)
{
    // A QJsonValue takes no quint64, hence the double.
    teacher.ask("authorize", {{"user", double(student.userId())}});
    QTRY_VERIFY(student.state("authority").toBool());
}

QString FirstWindow::id()
{
    // Looked up at each call, so the object follows whichever window is first by then.
    return m_member.ask("windows").toArray().first().toObject().value("id").toString();
}

QJsonValue FirstWindow::ask(const char *command, QJsonObject arguments)
{
    arguments.insert("window", id());
    return m_member.ask(command, arguments);
}

QJsonValue FirstWindow::read(const char *widget, const char *property)
{
    return ask("read", {{"widget", widget}, {"property", property}});
}

void FirstWindow::click(const char *widget)
{
    ask("click", {{"widget", widget}});
}

QJsonValue FirstWindow::script(const QString &text)
{
    return ask("pageScript", {{"script", text}});
}
