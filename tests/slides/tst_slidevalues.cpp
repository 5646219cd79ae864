#include <common/pagescript.h>
#include <common/playerkind.h>
#include <common/statusbytes.h>
#include <ppt/pptpreviewandnotemodel.h>
#include <ppt/slidestatus.h>
#include <support/testcloud.h>

#include <cloud/cloudroute.h>
#include <cloud/coursewarefolder.h>
#include <cloud/localsecrets.h>
#include <KvoUtils/edocjwt.h>

#include <QTest>

// What can be told of slides without showing any.
class TestSlideValues : public QObject
{
    Q_OBJECT

private slots:
    void statusSurvivesItsWay();
    void damagedStatusChangesNothing();
    void pageGetsTheTextAsItIs();
    void onlyGoodTokensOpenADocument();
    void hiddenSlidesKeepTheirNumbers();

private:
    TestCloud m_cloud;
};

static SlideStatus sample()
{
    return {10, QStringLiteral("{\"text\":\"Ä\"}"), QStringLiteral("client/eppt/?deck=a"),
        QStringLiteral("{\"role\":\"editor\"}"), 1, 1};
}

static QByteArray written(const SlideStatus &status, bool isOnlineDoc)
{
    StatusWriter writer;
    status.write(writer, isOnlineDoc);
    return writer.data();
}

void TestSlideValues::statusSurvivesItsWay()
{
    for (const bool isOnlineDoc : {false, true}) {
        const QByteArray bytes = written(sample(), isOnlineDoc);
        StatusReader reader(bytes);
        SlideStatus status;
        QVERIFY(status.read(reader, isOnlineDoc) && reader.atEnd());
        QCOMPARE(written(status, isOnlineDoc), bytes);
    }
    // Without an address there is still its zero byte, so that the others find what follows.
    SlideStatus unnamed = sample();
    unnamed.address.clear();
    QVERIFY(written(unnamed, false).endsWith(QByteArray("\0\0\1", 3)));
}

void TestSlideValues::damagedStatusChangesNothing()
{
    const QByteArray whole = written(sample(), true);
    const int playerEnd = whole.indexOf('\0', 4);
    for (int size = 0; size < whole.size(); ++size) {
        StatusReader reader(whole.left(size));
        SlideStatus status;
        status.pageCount = 3;
        const bool good = status.read(reader, true);
        QCOMPARE(status.pageCount, good ? 10 : 3);
        QVERIFY(!good || size > playerEnd);
    }
    for (const int pageCount : {-1, 10001, 0x7fffffff}) {
        SlideStatus wrong = sample();
        wrong.pageCount = pageCount;
        StatusReader reader(written(wrong, false));
        SlideStatus status;
        QVERIFY(!status.read(reader, false));
        QCOMPARE(status.pageCount, 0);
    }
}

void TestSlideValues::pageGetsTheTextAsItIs()
{
    QCOMPARE(scriptText(QStringLiteral("a'); alert('b\\")), QStringLiteral(R"('a\'); alert(\'b\\')"));
    QCOMPARE(scriptText(QStringLiteral("\r\n") + QChar(0x2028) + QChar(0x2029)),
        QStringLiteral(R"('\r\n\u2028\u2029')"));
}

void TestSlideValues::onlyGoodTokensOpenADocument()
{
    LocalSecrets::giveToClient();
    const CloudRoute *document = CloudRoute::find(QStringLiteral("client/eppt/deck/Volcanoes.pptx"));
    QVERIFY(document);
    const CoursewareFolder disk = CoursewareFolder::sample();
    const auto statusFor = [&](const QString &token) {
        CloudRequest request;
        request.path = QStringLiteral("client/eppt/deck/Volcanoes.pptx");
        request.headers.insert("authorization", "Bearer " + token.toLatin1());
        return document->answer(disk, request).status;
    };
    QJsonObject claims
        = KvoUtils::getPayloadObj(KvoUtils::getEdocJwtInfo({}, QStringLiteral("7"), {}, {}, {}, {}, 1));
    const QString good = KvoUtils::jwtToken(claims);
    QCOMPARE(statusFor(good), 200);
    QCOMPARE(statusFor(QString()), 401);
    QCOMPARE(statusFor(good.left(good.size() - 2)), 401);

    claims[QStringLiteral("permission")] = 5;
    QCOMPARE(statusFor(KvoUtils::jwtToken(claims)), 403);
    claims[QStringLiteral("exp")] = 1;
    QCOMPARE(statusFor(KvoUtils::jwtToken(claims)), 401);
}

void TestSlideValues::hiddenSlidesKeepTheirNumbers()
{
    const QString slides = QStringLiteral(
        R"([{"index": 0, "showIndex": 1, "show": true, "title": "x<br>y", "note": {"text": "a"}},
        {"index": 1, "showIndex": 0, "show": false, "note": {"text": "b"}}, 7,
        {"index": 3, "showIndex": 2, "show": true, "note": {"text": "c"}}])");
    PptPreviewAndNoteModel model(nullptr);
    const PptPreviewAndNoteFilterModel first(&model, PlainDeck, nullptr), later(&model, IpptDeck, nullptr);
    model.setPreviewAndNoteInfo(slides, IpptDeck);
    QCOMPARE(first.rowCount(), 4);
    QCOMPARE(later.rowCount(), 2);
    QCOMPARE(later.index(1, 0).data().value<PptPreviewInfo>().index(), 3);
    QVERIFY(model.index(0).data(Qt::ToolTipRole).toString().contains("x&lt;br&gt;y"));
    QCOMPARE(model.index(1).data(Qt::ToolTipRole).toString(), QString());
    QCOMPARE(model.noteOfPage(2), QStringLiteral("b"));
    QCOMPARE(model.noteOfPage(0) + model.noteOfPage(5), QString());

    model.setPreviewAndNoteInfo(QStringLiteral("{}"), IpptDeck);
    QCOMPARE(model.rowCount(), 0);
}

QTEST_MAIN(TestSlideValues)
#include "tst_slidevalues.moc"
