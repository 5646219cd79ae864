#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QTest>

#include <csignal>

// Members who come, go and break off in the middle of things.
class TestEndurance : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void extendedPagesGoWithTheirClass();

private:
    static int pagesOf(TestMember &member) { return member.state("extendedPages").toInt(); }
    static void openExtended(TestMember &teacher)
    {
        teacher.ask("open", {{"file", "The water cycle.pdf"}, {"extended", true}});
    }

    CloudServer m_cloud;
};

void TestEndurance::initTestCase()
{
    m_cloud.setHandler([folder = CoursewareFolder::sample()](
                           const CloudRequest &request) { return folder.answer(request); });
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

QTEST_GUILESS_MAIN(TestEndurance)
#include "tst_endurance.moc"
