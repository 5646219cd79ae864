#include "webapps/openingarea.h"
#include "webapps/sendlimit.h"

#include <QTest>

class TestWebAppValues : public QObject
{
    Q_OBJECT

private slots:
    void readsSizes_data();
    void readsSizes();
    void opensWithItsButtonsInView();
    void limitsWhatIsSent();
};

void TestWebAppValues::readsSizes_data()
{
    QTest::addColumn<QString>("list");
    QTest::addColumn<QVector<QSize>>("sizes");
    QTest::newRow("both") << "800x600,400.9x300" << QVector<QSize>{{800, 600}, {400, 300}};
    QTest::newRow("none") << "" << QVector<QSize>();
    QTest::newRow("other signs") << "800X600,400*300" << QVector<QSize>();
    QTest::newRow("no sizes") << "0x600,-1x-1,axb,nanx9,1x2x3,500x400" << QVector<QSize>{{500, 400}};
    QTest::newRow("huge") << "1000000000x1e300,infx700" << QVector<QSize>{{1280, 1280}, {1280, 700}};
}

void TestWebAppValues::readsSizes()
{
    QFETCH(QString, list);
    QFETCH(QVector<QSize>, sizes);
    QCOMPARE(splitSize(list), sizes);
}

void TestWebAppValues::opensWithItsButtonsInView()
{
    QCOMPARE(openingArea({30, 60}, {800, 600}), QRect(30, 60, 800, 600));
    QCOMPARE(openingArea({30, 60}, {1270, 560}), QRect(10, 60, 1270, 560));
    QCOMPARE(openingArea({30, 60}, {1400, 560}), QRect(0, 60, 1400, 560));
}

void TestWebAppValues::limitsWhatIsSent()
{
    const QString longest(SendLimit::LongestStatus, 'a');
    constexpr qint64 Start = 1000000;
    SendLimit limit;
    QVERIFY(SendLimit::isTooLong(longest + 'a'));
    QVERIFY(!SendLimit::isTooLong(longest));
    for (int i = 0; i < SendLimit::MaxSendsPerSecond; ++i)
        QVERIFY(limit.accepts(Start + i));
    QVERIFY(!limit.accepts(Start + 1000));
    QVERIFY(limit.accepts(Start + 1001));
    QVERIFY(!limit.accepts(Start + 1001)); // the second is the oldest now
    QVERIFY(limit.accepts(Start - 5000)); // the clock was set back
}

QTEST_GUILESS_MAIN(TestWebAppValues)
#include "tst_webappvalues.moc"
