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
    void extendedPagesGoWithTheirClass();
    void filesOpenOnlyInTheirClass();

private:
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

// What a teacher has put on the extended screen only he can close: it must not stay without him.
void TestEndurance::extendedPagesGoWithTheirClass()
{
    TestMember student(1, m_cloud);
    {
        TestMember teacher(0, m_cloud);
        openExtended(teacher);
        QTRY_COMPARE(pagesOf(student), 1);
        student.ask("leave");
        teacher.ask("leave");
        student.ask("join");
        QTRY_COMPARE(student.state("members").toArray().size(), 1);
        QCOMPARE(pagesOf(student), 0);

        teacher.ask("join");
        openExtended(teacher);
        QTRY_COMPARE(pagesOf(student), 1);
        teacher.ask("cut");
        QTRY_COMPARE(pagesOf(student), 0);
        QCOMPARE(pagesOf(teacher), 0);

        openExtended(teacher);
        QTRY_COMPARE(pagesOf(student), 1);
        QCOMPARE(::kill(relayOf(TestMember::room()), SIGKILL), 0);
        QTRY_COMPARE(pagesOf(student), 0);

        openExtended(teacher);
        QTRY_COMPARE(pagesOf(student), 1);
        teacher.kill();
    }
    TestMember teacher(0, m_cloud);
    QTRY_COMPARE(pagesOf(student), 0);
}

// The cloud may still look for a file when its class ends.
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
}

QTEST_GUILESS_MAIN(TestEndurance)
#include "tst_endurance.moc"
