#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QTest>

#include <atomic>
#include <csignal>

// Members who come, go and break off in the middle of things.
class TestEndurance : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void extendedPagesStayWithTheirTeacher();
    void classThatDoesNotAnswerIsNoEmptyOne();
    void filesOpenOnlyInTheirClass();
    void everythingAtOnceOutlivesRelayAndTeacher();
    void classEndsWhileEverythingLoads();
    void nothingStaysOfAClass();
    void fiftyWindowsComeAndGo();

private:
    // A window of each kind that brings processes, players or pages with it. Returns how many.
    int openEverything(TestMember &teacher) const
    {
        for (const char *file : {"The water cycle.pdf", "Volcanoes.pptx", "School fair.xlsx",
                 "Drawing together.eda", "The planets.edu"})
            teacher.ask("open", {{"file", file}});
        teacher.ask("openPage", {{"url", m_cloud.address() + "/web/#/map"}});
        teacher.ask("openCasting");
        teacher.ask("share", {{"window", "plain"}});
        return 8;
    }
    // Without what only the place on this member's screen says.
    static QStringList windowsOf(TestMember &member)
    {
        QStringList ids;
        for (const QJsonValue &window : member.ask("windows").toArray())
            ids.append(window["id"].toString());
        ids.sort();
        return ids;
    }
    static QStringList widgetsOf(TestMember &member)
    {
        return member.ask("widgets").toVariant().toStringList();
    }
    static QString newWidgets(TestMember &member, const QStringList &before)
    {
        QStringList classes = widgetsOf(member);
        for (const QString &widget : before)
            classes.removeOne(widget);
        return classes.join(' ');
    }
    static bool isBack(TestMember &member)
    {
        return member.ask("read", {{"widget", "toast"}, {"property", "text"}})
            == "You are connected to the class again.";
    }
    static int pagesOf(TestMember &member) { return member.state("extendedPages").toInt(); }
    static void openExtended(TestMember &teacher)
    {
        teacher.ask("open", {{"file", "The water cycle.pdf"}, {"extended", true}});
    }

    CloudServer m_cloud;
    std::atomic<int> m_delayMs = 0; // of its answers
};

void TestEndurance::initTestCase()
{
    m_cloud.setHandler([this, folder = CoursewareFolder::sample()](const CloudRequest &request) {
        CloudAnswer answer = folder.answer(request);
        answer.delayMs = m_delayMs;
        return answer;
    });
}

// What a teacher has put on the extended screen only he can close. It stays while he is away, and he gets it
// back.
void TestEndurance::extendedPagesStayWithTheirTeacher()
{
    TestMember student(1, m_cloud);
    {
        TestMember teacher(0, m_cloud);
        openExtended(teacher);
        QTRY_COMPARE(pagesOf(student), 1);
        teacher.ask("leave");
        QTRY_COMPARE(student.state("members").toArray().size(), 1);
        QCOMPARE(pagesOf(student), 1);
        teacher.ask("join");
        QTRY_COMPARE(pagesOf(teacher), 1);

        teacher.ask("cut");
        QTRY_VERIFY(pagesOf(teacher) == 1 && pagesOf(student) == 1);
        QCOMPARE(::kill(relayOf(TestMember::room()), SIGKILL), 0);
        QTRY_VERIFY(isBack(student) && pagesOf(teacher) == 1 && pagesOf(student) == 1);
        teacher.kill();
    }
    TestMember teacher(0, m_cloud);
    QTRY_COMPARE(pagesOf(teacher), 1);
    QCOMPARE(pagesOf(student), 1);
}

void TestEndurance::classThatDoesNotAnswerIsNoEmptyOne()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    const auto isTold = [&student] {
        const auto toast = [&](const char *property) {
            return student.ask("read", {{"widget", "toast"}, {"property", property}});
        };
        return toast("visible").toBool() && toast("text").toString().startsWith("Still connecting");
    };
    student.ask("leave");
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    student.ask("join");
    QTRY_VERIFY(isTold());
    ::kill(relay, SIGCONT);
    QTRY_VERIFY(!isTold());
}

// The cloud may still look for a file when its class ends, or a line breaks.
void TestEndurance::filesOpenOnlyInTheirClass()
{
    TestMember teacher(0, m_cloud);
    QTRY_VERIFY(teacher.state("authority").toBool());
    m_delayMs = 200;
    teacher.ask("open", {{"file", "The water cycle.pdf"}});
    teacher.ask("leave");
    teacher.ask("join");
    QTRY_VERIFY(teacher.state("authority").toBool());
    openExtended(teacher); // found after the other one
    QTRY_COMPARE(pagesOf(teacher), 1);
    QCOMPARE(teacher.ask("windows").toArray().size(), 1);

    teacher.ask("open", {{"file", "The water cycle.pdf"}});
    teacher.ask("cut");
    QTRY_COMPARE(teacher.ask("windows").toArray().size(), 2);
}

void TestEndurance::everythingAtOnceOutlivesRelayAndTeacher()
{
    TestMember student(1, m_cloud);
    QStringList open;
    {
        TestMember teacher(0, m_cloud);
        QTRY_VERIFY(teacher.state("authority").toBool());
        const int count = openEverything(teacher);
        QTRY_COMPARE(windowsOf(teacher).size(), count);
        open = windowsOf(teacher);
        QTRY_COMPARE(windowsOf(student), open);

        QCOMPARE(::kill(relayOf(TestMember::room()), SIGKILL), 0);
        QTRY_VERIFY(isBack(student));
        QTRY_COMPARE(windowsOf(student), open);
        QTRY_COMPARE(windowsOf(teacher), open);

        student.ask("cut");
        teacher.ask("turnTo", {{"window", "plain"}, {"page", 3}});
        QTRY_COMPARE(windowsOf(student), open);
        QTRY_COMPARE(student.ask("page", {{"window", "plain"}}).toInt(), 3);
        teacher.kill();
    }
    TestMember teacher(0, m_cloud);
    QTRY_COMPARE(windowsOf(teacher), windowsOf(student));
    QVERIFY(windowsOf(teacher).contains("plain"));
}

void TestEndurance::classEndsWhileEverythingLoads()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    for (const int delayMs : {0, 20, 200}) {
        QTRY_VERIFY(teacher.state("authority").toBool());
        m_delayMs = delayMs;
        openEverything(teacher);
        student.ask("leave");
        teacher.ask("leave");
        QCOMPARE(windowsOf(teacher), QStringList());
        QCOMPARE(windowsOf(student), QStringList());
        m_delayMs = 0;
        student.ask("join");
        teacher.ask("join");
    }
}

// Else a member would grow with each class that he joins.
void TestEndurance::nothingStaysOfAClass()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    QTRY_VERIFY(teacher.state("authority").toBool());
    student.ask("leave");
    const QStringList widgets = widgetsOf(student);
    const int count = openEverything(teacher);
    for (int i = 0; i < 2; ++i) {
        student.ask("join");
        QTRY_COMPARE(windowsOf(student).size(), count);
        student.ask("leave");
        QTRY_COMPARE(newWidgets(student, widgets), QString());
    }
}

void TestEndurance::fiftyWindowsComeAndGo()
{
    constexpr int Count = 50;
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    QTRY_VERIFY(teacher.state("authority").toBool());
    const QStringList teachersWidgets = widgetsOf(teacher), studentsWidgets = widgetsOf(student);
    for (int i = 0; i < Count; ++i)
        teacher.ask("share", {{"window", QString::number(i)}});
    QTRY_COMPARE(windowsOf(student), windowsOf(teacher));
    QCOMPARE(windowsOf(teacher).size(), Count);
    teacher.ask("fullScreen", {{"on", true}});
    QTRY_VERIFY(student.state("fullScreen").toBool());
    teacher.ask("fullScreen", {{"on", false}});
    for (int i = 0; i < Count; ++i)
        teacher.ask("close", {{"window", QString::number(i)}});
    QTRY_COMPARE(windowsOf(student), QStringList());
    QTRY_COMPARE(newWidgets(student, studentsWidgets), QString());
    QTRY_COMPARE(newWidgets(teacher, teachersWidgets), QString());
}

QTEST_GUILESS_MAIN(TestEndurance)
#include "tst_endurance.moc"
