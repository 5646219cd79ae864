/*
 * Checks how a short JSON text becomes the web address and the window sizes of a page, and which
 * texts are refused. Each test hands a text to validateJson and then, where it is accepted, asks
 * the same config for the address or the sizes. One helper makes the visitor whose numbers and
 * name go into the address.
 */
#include "common/edupageconfig.h"

#include <LinkEngine/classroomsession.h>

#include <QTest>
#include <QUrlQuery>

class TestEduPageConfig : public QObject
{
    Q_OBJECT

private slots:
    void tellsThePageAboutItsVisitor_data();
    void tellsThePageAboutItsVisitor();
    void carriesAnyNickname();
    void readsFiles_data();
    void readsFiles();
    void findsSizes_data();
    void findsSizes();

private:
    // Goes through the table as an int and is cast back, so the type needs no registration with
    // Qt.
    enum Room { SingleRoom, MasterRoom, SlaveRoom };

    // Each id has a number of its own, so a swapped one shows in the address. The master ids 12
    // and 13 are set for a single room too, where they must not appear.
    static EduPageVisit visit(Room room = SingleRoom)
    {
        EduPageVisit visit;
        visit.schoolId = 1;
        visit.courseId = 2;
        visit.classroomId = 3;
        visit.isInMasterRoom = room == MasterRoom;
        visit.isInSlaveRoom = room == SlaveRoom;
        visit.masterCourseId = 12;
        visit.masterClassroomId = 13;
        visit.openerUid = 4;
        visit.userId = 5;
        visit.nickname = "Ann";
        visit.role = ClassroomSession::Assistant;
        visit.language = "en";
        return visit;
    }
};

void TestEduPageConfig::tellsThePageAboutItsVisitor_data()
{
    QTest::addColumn<int>("room");
    QTest::addColumn<QString>("file");
    QTest::addColumn<QString>("url");
    const QString last = "&deviceType=pc&lang=en";
    QTest::newRow("address as typed")
        << int(SingleRoom) << R"("url": "school.example/page")"
        << "http://school.example/page?schoolId=1&courseId=2&classId=3&initiatorUid=4" + last;
    // A true, a 1 and the word yes all ask for an item.
    QTest::newRow("all that it may ask for")
        << int(SingleRoom) << R"("url": "https://a.example", "uid": true, "nickname": 1, "identity": "yes")"
        << "https://"
           "a.example?schoolId=1&courseId=2&classId=3&initiatorUid=4&uid=5&nickname=Ann&identity=assistant"
            + last;
    // The texts 0 and False do not ask, nor does a list.
    QTest::newRow("none of it") << int(
        SingleRoom) << R"("url": "https://a.example", "uid": "0", "nickname": "False", "identity": [1])"
                                << "https://a.example?schoolId=1&courseId=2&classId=3&initiatorUid=4" + last;
    // The items of the class go behind the page's own and before the fragment, even if courseId
    // then occurs twice.
    QTest::newRow("its own items stay")
        << int(SingleRoom) << R"("url": "https://a.example?courseId=9#top")"
        << "https://a.example?courseId=9&schoolId=1&courseId=2&classId=3&initiatorUid=4" + last + "#top";
    // The master's 12 and 13 take the usual names; the room's own 2 and 3 move to subcourseId and
    // subclassId.
    QTest::newRow("slave room")
        << int(SlaveRoom) << R"("url": "https://a.example")"
        << "https://a.example?schoolId=1&courseId=12&subcourseId=2&classId=13&subclassId=3&initiatorUid=4"
            + last;
    QTest::newRow("master room")
        << int(MasterRoom) << R"("url": "https://a.example?lesson=8")"
        << "https://a.example?lesson=8&masterClassId=3&schoolId=1&courseId=2&classId=3&initiatorUid=4" + last;
    // The address has a masterClassId already, so the 3 is not added.
    QTest::newRow("master room in the address")
        << int(MasterRoom) << R"("url": "https://a.example?masterClassId=7")"
        << "https://a.example?masterClassId=7&schoolId=1&courseId=2&classId=3&initiatorUid=4" + last;
}

void TestEduPageConfig::tellsThePageAboutItsVisitor()
{
    QFETCH(int, room);
    QFETCH(QString, file);
    QFETCH(QString, url);

    const EduPageVisit visitor = visit(Room(room));
    EduPageConfig config;
    QVERIFY(config.validateJson('{' + file + '}', visitor));
    QCOMPARE(config.urlFor(visitor).toString(), url);

    // The others open what was read, and get the same page.
    EduPageConfig received;
    QVERIFY(received.validateJson(config.text(), visitor));
    QCOMPARE(received.urlFor(visitor).toString(), url);
}

void TestEduPageConfig::carriesAnyNickname()
{
    EduPageVisit visitor = visit();
    // A bare & would begin a new item and # the fragment, and %26 must not turn into &.
    visitor.nickname = QString::fromUtf8(R"(A&uid=9#"'100%26 + ü 学)");
    EduPageConfig config;
    QVERIFY(config.validateJson(R"({"url": "https://a.example", "nickname": true})"));
    const QUrl url = config.urlFor(visitor);
    // The name must survive in the object itself, as readable text and as encoded bytes.
    for (const QUrl &loaded : {url, QUrl(url.toString()), QUrl::fromEncoded(url.toEncoded())}) {
        QCOMPARE(QUrlQuery(loaded).queryItemValue("nickname", QUrl::FullyDecoded), visitor.nickname);
        QVERIFY(!QUrlQuery(loaded).hasQueryItem("uid"));
        QVERIFY(!loaded.hasFragment());
    }
}

void TestEduPageConfig::readsFiles_data()
{
    QTest::addColumn<QString>("file");
    QTest::addColumn<bool>("isRead");
    QTest::newRow("page") << R"({"url": "https://a.example", "more": {}})" << true;
    QTest::newRow("empty") << "" << false;
    QTest::newRow("cut short") << R"({"url": "https://a.example")" << false;
    QTest::newRow("list") << R"(["https://a.example"])" << false;
    QTest::newRow("no page") << R"({"title": "Physics"})" << false;
    QTest::newRow("page of the wrong kind") << R"({"url": {"url": "https://a.example"}})" << false;
    QTest::newRow("file") << R"({"url": "file:///etc/hostname"})" << false;
    QTest::newRow("path") << R"({"url": "/etc/hostname"})" << false;
    // The text holds a bracket followed by a quote, which would end a raw string without the js
    // mark.
    QTest::newRow("script") << R"js({"url": "javascript:alert(1)"})js" << false;
}

void TestEduPageConfig::readsFiles()
{
    QFETCH(QString, file);
    QFETCH(bool, isRead);
    QCOMPARE(EduPageConfig().validateJson(file), isRead);
    QCOMPARE(EduPageConfig().validateJson(file, visit(MasterRoom)), isRead);
}

void TestEduPageConfig::findsSizes_data()
{
    QTest::addColumn<QString>("sizes");
    QTest::addColumn<QSize>("window");
    QTest::addColumn<QSize>("smallest");
    // A default QSize is -1x-1 and invalid, which stands here for a config without sizes.
    const QSize none;
    const QSize usual(600, 400), usualSmallest(300, 200);
    QTest::newRow("one") << R"("800x500")" << QSize(800, 500) << usualSmallest;
    // The first pair is the window and 350x250 the smallest; 400x300 shows in neither. Blanks may
    // follow a comma, but not precede it.
    QTest::newRow("signs") << QString::fromUtf8(R"("800X500, 400*300,350×250")") << QSize(800, 500)
                           << QSize(350, 250);
    // Each side is limited by itself: 2000x900 gives 1280x560, and 50x700 gives 100x600.
    QTest::newRow("too large") << R"("2000x900,50x700")" << QSize(1280, 560) << QSize(100, 600);
    // 400 digits fit no integer type, yet they count as too large and not as an error.
    QTest::newRow("endless") << '"' + QString(400, '9') + R"(x1000000000")" << QSize(1280, 560)
                             << usualSmallest;
    // A zero side gives the usual size, while a negative one leaves the config without sizes.
    QTest::newRow("nothing") << R"("0x0,0x300")" << usual << usualSmallest;
    QTest::newRow("negative") << R"("-1x-1")" << none << none;
    QTest::newRow("blank before the comma") << R"("800x500 ,400x300")" << none << none;
    QTest::newRow("semicolon") << R"("800x500;400x300")" << none << none;
    QTest::newRow("number") << "800" << none << none;
    QTest::newRow("no text") << "null" << none << none;
}

void TestEduPageConfig::findsSizes()
{
    QFETCH(QString, sizes);
    QFETCH(QSize, window);
    QFETCH(QSize, smallest);
    EduPageConfig config;
    // The column is raw JSON, quotes included. Unusable sizes do not make validateJson fail;
    // hasSizes tells of them.
    QVERIFY(config.validateJson(R"({"url": "a.example", "size": )" + sizes + '}'));
    QCOMPARE(config.hasSizes(), window.isValid());
    if (config.hasSizes()) {
        QCOMPARE(config.windowSize(), window);
        QCOMPARE(config.smallestWindowSize(), smallest);
    }
}

QTEST_GUILESS_MAIN(TestEduPageConfig)
#include "tst_edupageconfig.moc"
