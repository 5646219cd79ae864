#include "seeds.h"

#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QElapsedTimer>
#include <QTest>

// A class in which windows of all kinds are open hears nonsense from one of its members.
class TestFaultyMember : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void harmsNobody_data();
    void harmsNobody();

private:
    CloudServer m_cloud;
};

void TestFaultyMember::initTestCase()
{
    m_cloud.setHandler(CoursewareFolder::sample());
}

void TestFaultyMember::harmsNobody_data()
{
    addSeeds("0-0");
}

void TestFaultyMember::harmsNobody()
{
    QFETCH(int, seed);
    TestMember teacher(0, m_cloud), student(1, m_cloud), faulty(2, m_cloud);
    letWrite(teacher, faulty);

    int count = 0;
    const auto isOpen
        = [&] { return waitUntil([&] { return faulty.ask("windows").toArray().size() > count; }, 30000); };
    for (const char *file : {"The water cycle.pdf", "Volcanoes.pptx", "School fair.xlsx",
             "Drawing together.eda", "The planets.edu", "Counting.mp4"}) {
        teacher.ask("open", {{"file", file}});
        QVERIFY2(isOpen(), file);
        ++count;
    }
    teacher.ask("showImage", {{"window", "photo"}, {"src", "homework/page1.png"}});
    QVERIFY(isOpen());
    teacher.ask("openPage", {{"url", m_cloud.address() + "/web/#/map"}, {"practice", seed % 2 == 1}});
    teacher.ask("openCasting");
    teacher.ask("openRemoteDesktop", {{"port", 9}, {"password", ""}});
    teacher.ask("editHomework",
        {{"list",
            QJsonArray{QJsonObject{{"fileId", "homework/page1.png"}, {"fileId_source", "homework/page1.png"},
                {"fileName", "page.png"}}}}});
    teacher.ask("share", {{"window", "plain"}});
    count = teacher.ask("windows").toArray().size() - 2;
    QVERIFY(isOpen());

    qint64 longest = 0;
    for (int round = 0; round < 20; ++round) {
        faulty.ask("sendFaults", {{"seed", seed * 1000 + round}, {"times", 50}});
        for (TestMember *member : {&teacher, &student}) {
            QElapsedTimer timer;
            timer.start();
            member->ask("state");
            longest = qMax(longest, timer.elapsed());
        }
    }
    qWarning("longest without an answer: %lld ms", longest);

    // The class goes on.
    teacher.ask("share", {{"window", "after"}});
    QTRY_VERIFY(!student.window("after").isEmpty());
}

QTEST_GUILESS_MAIN(TestFaultyMember)
#include "tst_faultymember.moc"
