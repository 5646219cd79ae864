#include <support/testmember.h>

#include <cloud/cloudserver.h>

#include <QTest>
#include <QTimer>

// Two students at the board of a window that the teacher has opened.
class TestSharedBoard : public QObject
{
    Q_OBJECT

private slots:
    void growsWhileItIsDrawn();
    void endsTheSameForAll_data();
    void endsTheSameForAll();
    void isClearedUnderThePen();

private:
    CloudServer m_cloud;
};

static constexpr int Patience = 20000; // ms; they are busy
static const QJsonObject Window{{"window", "page"}};

static QJsonObject with(QJsonObject arguments)
{
    arguments.insert("window", "page");
    return arguments;
}

void TestSharedBoard::growsWhileItIsDrawn()
{
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    teacher.ask("share", Window);
    QTRY_VERIFY(!anna.window("page").isEmpty() && !ben.window("page").isEmpty());
    const QJsonValue blank = ben.ask("boardPicture", Window);

    anna.ask("holdPen", Window);
    const QJsonValue line = anna.ask("boardPicture", Window);
    QVERIFY(line != blank);
    QTRY_COMPARE(ben.ask("boardPicture", Window), line);
}

void TestSharedBoard::endsTheSameForAll_data()
{
    QTest::addColumn<int>("seed");
    for (int seed = 0; seed < 3; ++seed)
        QTest::newRow(qPrintable(QString::number(seed))) << 10 * seed;
}

void TestSharedBoard::endsTheSameForAll()
{
    QFETCH(int, seed);
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    teacher.ask("share", Window);
    QTRY_VERIFY(!anna.window("page").isEmpty() && !ben.window("page").isEmpty());

    anna.tell("scribble", with({{"seed", seed}, {"times", 100}}));
    ben.tell("scribble", with({{"seed", seed + 1}, {"times", 100}}));
    for (TestMember *member : {&anna, &ben})
        QTRY_COMPARE_WITH_TIMEOUT(member->ask("hasScribbled"), 1, Patience);
    QTRY_COMPARE(anna.ask("boardPicture", Window), ben.ask("boardPicture", Window));

    TestMember late(3, m_cloud);
    QTRY_VERIFY(!late.window("page").isEmpty());
    QTRY_COMPARE(late.ask("boardPicture", Window), anna.ask("boardPicture", Window));
}

void TestSharedBoard::isClearedUnderThePen()
{
    TestMember teacher(0, m_cloud), anna(1, m_cloud), ben(2, m_cloud);
    teacher.ask("share", Window);
    QTRY_VERIFY(!anna.window("page").isEmpty() && !ben.window("page").isEmpty());

    // Much of what anna draws still lies before ben when he clears the board.
    ben.suspend(true);
    anna.ask("scribble", with({{"times", 500}, {"dots", true}}));
    QTimer::singleShot(0, qApp, [&ben] { ben.suspend(false); });
    ben.ask("clearBoard", Window);
    anna.ask("scribble", with({{"times", 5}, {"dots", true}}));
    QTRY_COMPARE(anna.ask("boardPicture", Window), ben.ask("boardPicture", Window));
}

QTEST_MAIN(TestSharedBoard)
#include "tst_sharedboard.moc"
