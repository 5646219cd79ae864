/*
 * Checks the window that shares a picture of the board by a code to be scanned, as well as its
 * tiles and its copy button. A picture goes in through setPixMap(), scan() reads the address back
 * from the window as it is shown, and get() fetches it as a phone would. The test cloud answers
 * from a sample folder, except where a test sets the answers itself.
 */
#include <EdbEditorPreview/kvosharewidget.h>

#include <support/phonecamera.h>
#include <support/pictures.h>
#include <support/testcloud.h>
#include <support/widgetaudit.h>

#include <cloud/coursewarefolder.h>

#include <hostresources.h>
#include <KvoBase/cloudapi.h>

#include <QClipboard>
#include <QJsonObject>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QPushButton>
#include <QSignalSpy>
#include <QStackedWidget>
#include <QTest>
#include <QUrlQuery>

namespace {

// One flat colour, so that a single pixel tells which picture arrived.
QPixmap board(const QColor &colour)
{
    QPixmap picture(320, 180);
    picture.fill(colour);
    return picture;
}

} // namespace

class TestBoardPicture : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void phoneGetsTheNewestPicture();
    void triesAgainAfterAFailure();
    void tilesAnswerOnce();

private:
    QByteArray get(const QString &address);

    TestCloud m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestBoardPicture::initTestCase()
{
    installHostTexts();
    m_cloud->setHandler(m_folder);
}

// Blocks until the reply is finished or Patience runs out, and returns an empty array if nothing
// came. deleteLater() only marks the reply, so it can still be read in the line after.
QByteArray TestBoardPicture::get(const QString &address)
{
    QNetworkAccessManager network;
    QNetworkReply *reply = network.get(QNetworkRequest(QUrl(address)));
    QSignalSpy finished(reply, &QNetworkReply::finished);
    finished.wait(Patience);
    reply->deleteLater();
    return reply->readAll();
}

void TestBoardPicture::phoneGetsTheNewestPicture()
{
    KvoShareWidget window(nullptr);
    window.setPixMap(board(Qt::red)); // its answer comes too late
    window.setPixMap(board(Qt::blue));
    window.show();
    QTRY_VERIFY(!scan(window).isEmpty());
    QCOMPARE(WidgetAudit::faults(&window), QStringList());
    Pictures::save(&window, "board picture");

    const QString page = QString::fromUtf8(get(scan(window)));
    const int query = page.indexOf(QLatin1String("client/pages/boardprint/?"));
    QVERIFY2(query > 0, qPrintable(page));
    // Cuts the link out of the HTML at its closing quote and undoes the escaping: ?a=1&amp;b=2">
    // becomes ?a=1&b=2.
    const QString address
        = page.mid(query).section('"', 0, 0).replace(QLatin1String("&amp;"), QLatin1String("&"));
    QCOMPARE(QUrlQuery(QUrl(address)).queryItems().size(), 6);
    // The picture's address is itself a value within the link, so it has to be fully decoded
    // before it can be fetched.
    const QString picture = QUrlQuery(QUrl(address)).queryItemValue("image", QUrl::FullyDecoded);
    QCOMPARE(QImage::fromData(get(picture)).pixelColor(9, 9), QColor(Qt::blue));
}

void TestBoardPicture::triesAgainAfterAFailure()
{
    // The first request fails and the second succeeds. The button to try again appears after the
    // failure and must vanish as soon as it is clicked.
    m_cloud->setAnswers(CloudApi::ShortAddress,
        {CloudAnswer::failure(105), CloudAnswer::success(QJsonObject{{"url", "s/1"}})});
    KvoShareWidget window(nullptr);
    window.show();
    window.setPixMap(board(Qt::red));
    auto *refresh = window.findChild<QPushButton *>("refreshBtn");
    QTRY_VERIFY(refresh->isVisible());
    QCOMPARE(WidgetAudit::faults(&window), QStringList());
    refresh->click();
    QVERIFY(!refresh->isVisible());
    QTRY_COMPARE(scan(window), m_cloud.address() + "/s/1");
}

void TestBoardPicture::tilesAnswerOnce()
{
    KvoShareWidget window(nullptr);
    window.show();
    QSignalSpy shared(&window, &KvoShareWidget::signalShareToZembra);
    auto *share = window.findChild<QWidget *>("widget_2");
    QTest::mouseClick(share, Qt::LeftButton, {}, {2, 2});
    QCOMPARE(shared.size(), 1);
    // The button lies within the tile. If its click also reached the tile, the count would be 3.
    QTest::mouseClick(share->findChild<QPushButton *>(), Qt::LeftButton);
    QCOMPARE(shared.size(), 2);

    window.setPixMap(board(Qt::green));
    window.findChild<QPushButton *>("copyImage")->click();
    QCOMPARE(qApp->clipboard()->image().pixelColor(5, 5), QColor(Qt::green));
}

QTEST_MAIN(TestBoardPicture)
#include "tst_boardpicture.moc"
