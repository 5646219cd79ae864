/*
 * Checks where a web application's page is looked up and how the service is asked whether it may
 * open. The lookup runs twice on one catalogue, before and after describeApps() has written the
 * configuration files, so an early miss must not be remembered. The permission test sends one
 * scripted reply per row and compares both the answer and the fields that were sent.
 */
#include "support/testcloud.h"
#include "webapps/webappcatalogue.h"

#include <QDir>
#include <QStandardPaths>
#include <QTest>

class CoursewareFilesWebApps : public QObject
{
    Q_OBJECT

private slots:
    void findsThePageOfAnApplication();
    void asksWhetherItMayOpen_data();
    void asksWhetherItMayOpen();

private:
    TestCloud m_cloud;
};

// A failing QVERIFY leaves just this helper; the caller goes on, but the test counts as failed.
static void describeApps(const char *fileName, const QByteArray &json)
{
    const QString folder
        = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/cloudfileconfig/";
    QVERIFY(QDir().mkpath(folder));
    QFile file(folder + fileName);
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(json);
}

void CoursewareFilesWebApps::findsThePageOfAnApplication()
{
    const QTemporaryDir data;
    // On Linux, writableLocation() follows this variable, so it must be set before the files are
    // written or looked for.
    qputenv("XDG_DATA_HOME", data.path().toLocal8Bit());
    const auto describe = [](const WebAppCatalogue::Page &page) { return page.url + ' ' + page.windowsize; };

    WebAppCatalogue apps;
    // Without the files the page is the bare folder with no window size, while a lookup by type
    // finds nothing.
    QCOMPARE(describe(apps.page("abacus", {})), QString("client/eda/ "));
    QCOMPARE(apps.pageForType("chess", "white").url, QString());

    // The client has fetched the files meanwhile.
    describeApps("eda-config.json",
        R"({"abacus":{"path":"abacus/","windowsize":"800*600"},"chess":{"path":"board/"},"odd":7})");
    describeApps("eda-config-v2.json", R"({"globe":{"path":"apps/globe","windowsize":"640*480"}})");
    QCOMPARE(describe(apps.page("abacus", {})), QString("client/eda/abacus/ 800*600"));
    // The id "v2" turns to the second file, where "globe" is the key and the path stands without
    // "client/eda/".
    QCOMPARE(describe(apps.page("v2", "globe")), QString("apps/globe 640*480"));
    QCOMPARE(describe(apps.pageForType("chess", "white")), QString("client/eda/board/?white "));
    QCOMPARE(apps.pageForType("draughts", "white").url, QString());
}

void CoursewareFilesWebApps::asksWhetherItMayOpen_data()
{
    QTest::addColumn<int>("status");
    QTest::addColumn<QByteArray>("body");
    QTest::addColumn<bool>("legal");
    QTest::newRow("yes") << 200 << QByteArray(R"({"error_info":{"errno":1}})") << true;
    QTest::newRow("no") << 200 << QByteArray(R"({"error_info":{"errno":0}})") << false;
    QTest::newRow("nonsense") << 200 << QByteArray("1") << false;
    // The status counts as well: errno 1 in a failed reply is no permission.
    QTest::newRow("broken service") << 500 << QByteArray(R"({"error_info":{"errno":1}})") << false;
}

void CoursewareFilesWebApps::asksWhetherItMayOpen()
{
    QFETCH(int, status);
    QFETCH(QByteArray, body);
    QFETCH(bool, legal);

    const QString path = "clouddisk/api/checkEdaLegal";
    CloudAnswer reply;
    reply.status = status;
    reply.body = body;
    m_cloud->setAnswers(path, {reply});

    QVector<bool> answers;
    // A list tells "no answer yet" from the answer false.
    checkWebAppIsLegal(this, 42, "abacus", "a+b&c", [&answers](bool answer) { answers.append(answer); });
    QTRY_COMPARE(answers, QVector<bool>{legal});
    // In a form, "+" stands for a blank and "&" starts the next field, so this checksum arrives
    // whole only if it was encoded.
    const QMap<QString, QString> expected{{"UID", "42"}, {"edaId", "abacus"}, {"checkSum", "a+b&c"}};
    QCOMPARE(m_cloud->requests(path).last().fields, expected);
}

QTEST_MAIN(CoursewareFilesWebApps)
#include "webapps.moc"
