/*
 * Looks at pictures through the client's viewer as a user does: leafing, opening, sharing, saving
 * and printing. The files are made up on the spot, 40 in a temporary folder, and the width and hue
 * of a picture follow from the number in its name, so a test can tell which one it really sees.
 * The cloud answers from that folder unless a test sets other answers for a path or takes it
 * offline. After each test, cleanup() closes the viewers, but files, counted requests and the
 * cloud stay, which is why many checks compare with a count taken before.
 */
#include "previewclient.h"

#include <coursewarepreviewwidget/coursewarepreviewwidget.h>
#include <support/widgetaudit.h>

#include <KvoBase/cloudapi.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoCommon/imagepreview.h>
#include <KvoCommon/imageviewer.h>
#include <KvoCommon/kvoprintwidget.h>
#include <KvoUtils/icoursewaremgr.h>
#include <KvoWidgets/balloontipinroom.h>
#include <shell/client.h>

#include <QAbstractButton>
#include <QApplication>
#include <QBuffer>
#include <QFileDialog>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QPdfDocument>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QTreeWidget>

#include <atomic>

namespace {

// Every fourth is a text, which leaves 30 pictures; hence the "1 / 30" of the first one.
constexpr int FileCount = 40;
constexpr int Height = 300; // of all pictures; each has a width of its own

bool isPicture(int number)
{
    return number % 4 != 0;
}

// Two digits, filled up with a zero, as in "05 Picture.png", so that the first two characters give
// the number back.
QString nameOf(int number)
{
    return QString(isPicture(number) ? "%1 Picture.png" : "%1 Notes.txt").arg(number, 2, 10, QChar('0'));
}

// "05 Picture.png" is 405 wide. As no two numbers share a width, it identifies the picture.
int widthOf(const QString &name)
{
    return 400 + name.left(2).toInt();
}

QImage pictureOf(const QString &name)
{
    QImage picture(widthOf(name), Height, QImage::Format_RGB32);
    // Nine degrees of hue lie between neighbours. The last picture, 39, has 351; 40 would be
    // beyond the highest hue, 359, but is a text.
    picture.fill(QColor::fromHsv(name.left(2).toInt() * 9, 160, 200));
    QPainter painter(&picture);
    painter.setFont(QFont("DejaVu Sans", 60));
    painter.drawText(picture.rect(), Qt::AlignCenter, name.left(2));
    return picture;
}

// The image writer opens the buffer itself.
QByteArray bytesOf(const QImage &picture, const char *format = "PNG")
{
    QBuffer buffer;
    picture.save(&buffer, format);
    return buffer.data();
}

QList<ImagePreview *> viewers()
{
    QList<ImagePreview *> found;
    for (QWidget *window : QApplication::topLevelWidgets()) {
        // A closed viewer may still be among the top-level widgets until it is deleted, so only
        // visible ones count.
        if (auto *viewer = qobject_cast<ImagePreview *>(window); viewer && viewer->isVisible())
            found.append(viewer);
    }
    return found;
}

KvoMessageBox *box()
{
    // Null while there is no modal window or another kind of one, so a test can wait for the box.
    return qobject_cast<KvoMessageBox *>(QApplication::activeModalWidget());
}

} // namespace

Q_DECLARE_METATYPE(CloudAnswer)

// How a user looks at pictures outside a class: those of a folder, of a notice and of a page.
class TestPicturePreviews : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void cleanup();
    void leafsThroughFolder();
    void listsTakeOver();
    void opensAlone();
    void impatientClickStartsNothingAnew();
    void triesEachPicture();
    void keepsListWhileOffline();
    void refusesPicture_data();
    void refusesPicture();
    void refusesList_data();
    void refusesList();
    void goesMeanwhile_data();
    void goesMeanwhile();
    void sharesWhatShows();
    void downloadsWhatShows();
    void printsAsTurned();

private:
    void openGallery(int index);
    void openFolder(const QString &name);
    QString shown() const; // its name, after a look at the picture; empty when they don't belong together
    // A disabled button ignores click(), and a viewer must be open.
    void press(const char *button) const { viewers().first()->findChild<QAbstractButton *>(button)->click(); }
    QString page() const { return viewers().first()->findChild<QLabel *>("page")->text(); }

    PreviewClient m_client;
    const QTemporaryDir m_files;
    // Made from the path of m_files, which must therefore be declared before it.
    const CoursewareFolder m_folder = CoursewareFolder::sampleWithFiles(m_files.path());
    // All files as the client gets them, texts included. Places in this list are the indexes that
    // openFolder() passes on.
    QJsonArray m_list;
    // Atomic, so that the handler may read it in another thread than the one that sets it.
    std::atomic_bool m_isOffline{false};
};

void TestPicturePreviews::initTestCase()
{
    QVERIFY(m_client.start());
    // Asked for each request that comes in, so a change of m_isOffline takes effect with the next
    // one.
    m_client.cloud->setHandler([this](const CloudRequest &request) {
        CloudAnswer unavailable;
        unavailable.status = 503;
        return m_isOffline ? unavailable : m_folder.answer(request);
    });
    for (int number = 1; number <= FileCount; ++number) {
        QFile file(m_files.filePath(nameOf(number)));
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(isPicture(number) ? bytesOf(pictureOf(nameOf(number))) : "Text");
    }
    // Taken once, after all files are written. What a test removes later stays in this list, just
    // as a user's list grows old.
    m_list = m_folder.listing(PreviewClient::User);
    m_client.desktop.show();
}

void TestPicturePreviews::cleanup()
{
    for (ImagePreview *viewer : viewers())
        viewer->close();
    // Closing may take effect later, and the next test must not find a viewer of this one.
    QTRY_VERIFY(viewers().isEmpty());
}

void TestPicturePreviews::openFolder(const QString &name)
{
    int index = 0;
    // The name has to be in the list, since nothing else ends the search.
    while (m_list.at(index)["fileName"] != name)
        ++index;
    m_client.manager->viewFileList(QJsonDocument(m_list).toJson(), index, false, 0, &m_client.desktop);
}

QString TestPicturePreviews::shown() const
{
    // With no viewer or two there is no answer. The tests thereby also require that a new list is
    // shown in the viewer already open.
    if (viewers().size() != 1)
        return QString();
    const QString name = viewers().first()->windowTitle();
    const auto *viewer = viewers().first()->findChild<ImageViewer *>();
    // The title alone doesn't prove anything: for "05 Picture.png" the unscaled picture must be
    // 405 wide. While title and picture belong to different files the result is empty, and
    // QTRY_COMPARE goes on waiting.
    return viewer->getOriginalPixmap().width() == widthOf(name) ? name : QString();
}

// As the client's pages name them: by addresses, here on a server that doesn't exist.
void TestPicturePreviews::openGallery(int index)
{
    QJsonArray list;
    for (const char *name : {"05 Picture.png", "06 Picture.png"})
        list.append(QJsonObject{{"url", QString("http://nowhere.invalid/courseware/") + name}});
    // Texts and list go in as one JSON object, with the index counted from 0.
    m_client.manager->imgsView(
        QJsonDocument(QJsonObject{{"index", index}, {"list", list}}).toJson(), true, nullptr);
}

void TestPicturePreviews::leafsThroughFolder()
{
    // Renamed to hidden files such as ".03 Picture.png" after m_list was made. The viewer still
    // has them in its list and learns of the loss when it gets there.
    for (const int missing : {3, 7})
        QVERIFY(QFile::rename(m_files.filePath(nameOf(missing)), m_files.filePath(".") + nameOf(missing)));
    CloudAnswer slow;
    slow.body = bytesOf(pictureOf(nameOf(5)));
    slow.delayMs = 500;
    m_client.cloud->setAnswers("courseware/" + nameOf(5), {slow});

    openFolder(nameOf(1));
    QTRY_COMPARE(shown(), nameOf(1));
    QCOMPARE(page(), QString("1 / 30"));
    QCOMPARE(WidgetAudit::faults(viewers().first()), QStringList());
    PreviewClient::takePicture("first picture");

    const auto leaf = [this](const char *button, int number, const char *place) {
        press(button);
        QTRY_COMPARE(shown(), nameOf(number));
        QCOMPARE(page(), QString(place));
    };
    leaf("next", 2, "2 / 30");
    // 03 is gone and 04 is a text. The lost one leaves the count, 30 to 29, and 05 is the third
    // after 01 and 02.
    leaf("next", 5, "3 / 29"); // over one that is missing, and a document
    PreviewClient::takePicture("next picture");
    leaf("next", 6, "4 / 29");
    // Goes back to 05 and on again before its 500 ms are over.
    press("previous"); // slow again; its answer comes when nobody waits for it any more
    press("next");
    // 07 is gone as well, which makes 28, and 08 is a text. 09 follows 01, 02, 05 and 06 as the
    // fifth.
    leaf("next", 9, "5 / 28");
    // Long enough for the late answer with 05 to arrive. It must not replace the picture on show.
    QTest::qWait(slow.delayMs);
    QCOMPARE(shown(), nameOf(9));
    leaf("previous", 6, "4 / 28");

    openFolder(nameOf(39));
    QTRY_COMPARE(shown(), nameOf(39));
    // 40 is a text, so 39 is the last picture although the list goes on.
    QVERIFY(!viewers().first()->findChild<QWidget *>("next")->isEnabled());
    PreviewClient::takePicture("last picture");
}

void TestPicturePreviews::listsTakeOver()
{
    const auto openAppendices = [this](int index) {
        QList<QPair<quint64, QString>> files;
        // The text 08 stands between two pictures: the index counts all three files, the viewer's
        // page only the two pictures.
        for (const int number : {9, 8, 10})
            files.append({CoursewareFolder::idOf(nameOf(number)), nameOf(number)});
        m_client.manager->openAppendixFileList(files, index, 1, 1, &m_client.desktop);
    };
    // Compares the width alone, as a gallery is given by addresses and shown() relies on the
    // title.
    const auto size
        = [] { return viewers().first()->findChild<ImageViewer *>()->getOriginalPixmap().width(); };

    openGallery(0);
    QTRY_COMPARE(viewers().size(), 1);
    // Not awaited: the viewer appears together with its picture, not empty.
    QCOMPARE(size(), widthOf(nameOf(5)));
    openAppendices(0);
    QTRY_COMPARE(shown(), nameOf(9));
    press("next");
    QTRY_COMPARE(shown(), nameOf(10));
    QCOMPARE(page(), QString("2 / 2"));
    openGallery(1);
    QTRY_COMPARE(size(), widthOf(nameOf(6)));
    press("previous");
    QTRY_COMPARE(size(), widthOf(nameOf(5)));

    // A document opens beside it.
    openAppendices(2);
    QTRY_COMPARE(shown(), nameOf(10));
    // Index 1 is the text, which gets a window of its own. The viewer keeps its list and its place
    // meanwhile, so "previous" leads from 10 to 09.
    openAppendices(1);
    PreviewClient::openWindow()->close();
    press("previous");
    QTRY_COMPARE(shown(), nameOf(9));
}

void TestPicturePreviews::opensAlone()
{
    const quint64 id = CoursewareFolder::idOf(nameOf(1));
    // The second time must not add another viewer, or shown() would stay empty.
    for (int time = 0; time < 2; ++time) {
        m_client.manager->openSharedFile(id, 2, nameOf(1), {}, {}, {}, &m_client.desktop, 0);
        QTRY_COMPARE(shown(), nameOf(1));
    }
    QVERIFY(!viewers().first()->findChild<QWidget *>("next")->isVisible());

    // Its sender withdraws it: another one that is still on its way, then the one on show.
    const quint64 next = CoursewareFolder::idOf(nameOf(2));
    viewers().first()->close();
    CloudAnswer slow;
    slow.body = bytesOf(pictureOf(nameOf(2)));
    slow.delayMs = 200;
    m_client.cloud->setAnswers("courseware/" + nameOf(2), {slow});
    const int before = m_client.cloud->requests("courseware/" + nameOf(2)).size();
    m_client.manager->openSharedFile(next, 2, nameOf(2), {}, {}, {}, &m_client.desktop, 0);
    // The withdrawal is to meet a picture on its way, so the request must have gone out first.
    QTRY_VERIFY(m_client.cloud->requests("courseware/" + nameOf(2)).size() > before);
    m_client.manager->closeSharedFile(next, 2, "It was withdrawn.");
    // Twice the delay: the answer has come by then and must not open a viewer for the withdrawn
    // file.
    QTest::qWait(2 * slow.delayMs);
    QVERIFY(viewers().isEmpty());

    m_client.manager->openSharedFile(id, 2, nameOf(1), {}, {}, {}, &m_client.desktop, 0);
    QTRY_COMPARE(shown(), nameOf(1));
    // Set up before the call, because closeSharedFile() may wait for the box to be closed. The
    // timer then runs within that wait and accepts it.
    QTimer::singleShot(0, this, [] {
        QTRY_VERIFY(box());
        box()->accept();
    });
    m_client.manager->closeSharedFile(id, 2, "It was withdrawn.");
    QTRY_VERIFY(viewers().isEmpty());
}

void TestPicturePreviews::impatientClickStartsNothingAnew()
{
    CloudAnswer slow;
    slow.body = bytesOf(pictureOf(nameOf(17)));
    // Long enough for the second click to fall into the first request.
    slow.delayMs = 2000;
    const QString path = "courseware/" + nameOf(17);
    m_client.cloud->setAnswers(path, {slow});
    openFolder(nameOf(17));
    // No other test opens picture 17, so its count can be compared without a value from before.
    QTRY_COMPARE(m_client.cloud->requests(path).size(), 1);
    openFolder(nameOf(17));
    QTRY_COMPARE(shown(), nameOf(17));
    QCOMPARE(m_client.cloud->requests(path).size(), 1);
}

void TestPicturePreviews::triesEachPicture()
{
    const QString path = "courseware/" + nameOf(10);
    const int before = m_client.cloud->requests(path).size();
    CloudAnswer picture;
    picture.body = bytesOf(pictureOf(nameOf(10)));
    const CloudAnswer no = CloudAnswer::notFound();
    // Used in turn. Leafing to the picture takes four of them, all failures, and then the box
    // appears. Coming back takes the fifth failure and the sixth answer, the picture.
    m_client.cloud->setAnswers(path, {no, no, no, no, no, picture});

    openFolder(nameOf(9));
    QTRY_COMPARE(shown(), nameOf(9));
    press("next");
    QTRY_VERIFY(box());
    QCOMPARE(m_client.cloud->requests(path).size(), before + 4);
    // The file is still in the folder and only its content fails, so the viewer stays on it,
    // empty, instead of passing it over like those in leafsThroughFolder().
    QCOMPARE(viewers().first()->windowTitle(), nameOf(10));
    QVERIFY(!viewers().first()->findChild<ImageViewer *>()->hasPicture());
    PreviewClient::takePicture("missing picture");
    box()->accept();

    press("previous");
    QTRY_COMPARE(shown(), nameOf(9));
    press("next");
    QTRY_COMPARE(shown(), nameOf(10)); // at the second try
}

void TestPicturePreviews::keepsListWhileOffline()
{
    openFolder(nameOf(9));
    QTRY_COMPARE(shown(), nameOf(9));
    // The part behind the slash, the number of pictures.
    const QString size = page().section('/', 1);
    m_isOffline = true;
    press("next");
    QTRY_VERIFY(box());
    m_isOffline = false;
    box()->accept();
    press("next");
    // 10 failed but counts as the place reached, so "next" goes on to 11. The number of pictures
    // stays as it was, since a server that can't be reached doesn't mean a file is gone.
    QTRY_COMPARE(shown(), nameOf(11));
    QCOMPARE(page().section('/', 1), size);
}

void TestPicturePreviews::refusesPicture_data()
{
    QTest::addColumn<QByteArray>("bytes");

    QTest::newRow("drawing that may read this computer's files")
        << QByteArray(R"(<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>)");
    QTest::newRow("30,000 x 30,000") << [] {
        // 0x7530 is 30000, with the lowest byte first as BMP wants it.
        const QByteArray side = QByteArray::fromHex("30750000");
        // Width and height are four bytes each from offset 18 of a BMP file. Overwriting these
        // eight makes a file of one pixel claim 900 million, which would take 3.6 GB at four bytes
        // each.
        return bytesOf(QImage(1, 1, QImage::Format_RGB32), "BMP").replace(18, 8, side + side);
    }();
    QTest::newRow("nothing") << QByteArray();
}

void TestPicturePreviews::refusesPicture()
{
    QFETCH(QByteArray, bytes);

    CloudAnswer answer;
    answer.body = bytes;
    m_client.cloud->setAnswers("courseware/" + nameOf(11), {answer});
    openFolder(nameOf(11));
    QTRY_VERIFY(box());
    // The box comes without an empty viewer behind it.
    QVERIFY(viewers().isEmpty());
    box()->accept();
}

void TestPicturePreviews::refusesList_data()
{
    QTest::addColumn<QString>("list");
    QTest::addColumn<int>("index");

    const QString one = R"([{"userFileId": 1, "fileName": "a.png"}])";
    // One entry, so 0 is the only valid index; -1 and 1 lie just outside.
    QTest::newRow("before the list") << one << -1;
    QTest::newRow("beyond it") << one << 1;
    QTest::newRow("empty") << "[]" << 0;
    QTest::newRow("no JSON") << "[{" << 0;
    // Valid JSON and a valid index, but the entries aren't objects.
    QTest::newRow("numbers") << "[1, 2, 3]" << 1;
}

void TestPicturePreviews::refusesList()
{
    QFETCH(QString, list);
    QFETCH(int, index);

    openFolder(nameOf(1));
    QTRY_COMPARE(shown(), nameOf(1));
    const int before = m_client.cloud->requests().size();
    m_client.manager->viewFileList(list, index, false, 0, &m_client.desktop);
    // The same list through the other entrance. With "[{" the whole request around it becomes
    // unreadable, too.
    m_client.manager->imgsView(QString(R"({"index": %1, "list": %2})").arg(index).arg(list), true, nullptr);
    press("next"); // the list on show stays
    QTRY_COMPARE(shown(), nameOf(2));
    // Both requests belong to picture 02, which "next" has fetched. The refused lists have asked
    // the cloud for nothing.
    QCOMPARE(m_client.cloud->requests().size(), before + 2);
}

void TestPicturePreviews::goesMeanwhile_data()
{
    QTest::addColumn<bool>("isClient");

    QTest::newRow("viewer") << false;
    QTest::newRow("client's window") << true;
}

void TestPicturePreviews::goesMeanwhile()
{
    QFETCH(bool, isClient);

    // A parent window of its own, as one of the rows destroys it.
    auto desktop = std::make_unique<QWidget>();
    m_client.manager->setParentWidget(desktop.get());
    CloudAnswer slow;
    slow.body = bytesOf(pictureOf(nameOf(13)));
    slow.delayMs = 300;
    const QString path = "courseware/" + nameOf(13);
    m_client.cloud->setAnswers(path, {slow});
    const int before = m_client.cloud->requests(path).size();
    openFolder(nameOf(14));
    QTRY_COMPARE(shown(), nameOf(14));
    press("previous");
    // The answer with 13 must be under way before the window goes.
    QTRY_COMPARE(m_client.cloud->requests(path).size(), before + 1);
    if (isClient)
        desktop.reset();
    else
        viewers().first()->close();
    // The late answer finds neither viewer nor, in the second row, the client's window, and must
    // not bring up a new one.
    QTest::qWait(2 * slow.delayMs);
    QVERIFY(viewers().isEmpty());
    // The manager lives on in m_client, while the window made here ends with this function.
    m_client.manager->setParentWidget(&m_client.desktop);
}

void TestPicturePreviews::sharesWhatShows()
{
    openFolder(nameOf(14));
    QTRY_COMPARE(shown(), nameOf(14));
    // Leafs on first, so that what shows differs from what was opened; the id sent must be that of
    // 15.
    press("next");
    QTRY_COMPARE(shown(), nameOf(15));
    press("share");
    auto *chats = viewers().first()->findChild<QTreeWidget *>();
    QVERIFY(chats);
    QTRY_VERIFY(chats->isVisible());
    chats->topLevelItem(0)->setSelected(true);
    PreviewClient::takePicture("shared picture");
    QTest::keyClick(chats->window(), Qt::Key_Return);
    QTRY_COMPARE(m_client.cloud->requests(CloudApi::ShareToChats).size(), 1);
    QCOMPARE(m_client.cloud->requests(CloudApi::ShareToChats).first().fields["fileId"],
        QString::number(CoursewareFolder::idOf(nameOf(15))));
}

void TestPicturePreviews::downloadsWhatShows()
{
    const QString path = m_files.filePath(".downloaded.png");
    openFolder(nameOf(14));
    QTRY_COMPARE(shown(), nameOf(14));
    press("next");
    QTRY_COMPARE(shown(), nameOf(15));
    press("download");
    QTRY_VERIFY(viewers().first()->findChild<QFileDialog *>());
    auto *files = viewers().first()->findChild<QFileDialog *>();
    QVERIFY(files->selectedFiles().first().endsWith(nameOf(15)));
    files->findChild<QLineEdit *>()->setText(path);
    // accept() is protected in QFileDialog, but as a slot it can be called by its name.
    QMetaObject::invokeMethod(files, "accept");
    QTRY_VERIFY(viewers().first()->findChild<QWidget *>("downloadMenu")->isVisible());
    PreviewClient::takePicture("downloaded picture");
    // Saved in its full size, 415 x 300, not as scaled for the window.
    QCOMPARE(QImage(path).size(), pictureOf(nameOf(15)).size());
}

void TestPicturePreviews::printsAsTurned()
{
    const QString path = m_files.filePath(".printed.pdf");
    openFolder(nameOf(14));
    QTRY_COMPARE(shown(), nameOf(14));
    press("turn");
    press("print");
    // Guarded, because the panel closes by itself once the file is written, which is awaited
    // below.
    const QPointer<KvoPrintWidget> panel = viewers().first()->findChild<KvoPrintWidget *>();
    QVERIFY(panel);
    auto *print = panel->findChildren<QAbstractButton *>().last();
    QTRY_VERIFY(print->isVisible());
    PreviewClient::takePicture("printed picture");
    print->click();
    auto *files = viewers().first()->findChild<QFileDialog *>();
    QVERIFY(files->selectedFiles().first().endsWith("14 Picture.pdf"));
    files->findChild<QLineEdit *>()->setText(path);
    QMetaObject::invokeMethod(files, "accept");
    QTRY_VERIFY(!panel);
    const auto *notice = viewers().first()->findChild<BalloonTipInRoom *>();
    QVERIFY(notice && notice->text() == qtTrId("ID_PrintPanel_Written").arg(".printed.pdf"));

    QPdfDocument document;
    QCOMPARE(document.load(path), QPdfDocument::NoError);
    const QSize page = document.pageSize(0).toSize();
    // The picture is 414 x 300 and wider than high. Turned by a quarter it needs an upright page.
    QVERIFY(page.width() < page.height());
    const QImage printed = document.render(0, page);
    const QColor expected = pictureOf(nameOf(14)).pixelColor(0, 0);
    // On a page 840 high these are the rows 70 and 770. A margin there would be white, whose hue
    // is -1, while the picture has about 14 * 9 = 126. A difference below 5 also rules out the
    // neighbours, which are 9 away.
    for (const int y : {page.height() / 12, page.height() * 11 / 12}) { // it fills the page
        const QColor colour = printed.pixelColor(page.width() / 2, y);
        QVERIFY(qAbs(colour.hue() - expected.hue()) < 5);
    }
}

int main(int argc, char **argv)
{
    // Comes before the QApplication, as in the other preview tests.
    Client::prepareApplication();
    QApplication application(argc, argv);
    TestPicturePreviews test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_picturepreviews.moc"
